/*
 * Falls back to the username when the display name is null or empty.
 */
import type { UserRef } from '@/services/records'

export const nameOf = ({ display_name, username }: UserRef): string => display_name || username
