/*
 * Registers the `user` module with `UserAvatarPopover` as its service.
 */
import { module } from '@/app/registry'
import { UserAvatarPopover } from './avatarPopover'

export default module('user').service('userAvatarPopover', UserAvatarPopover)
