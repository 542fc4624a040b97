/*
 * Importing the folder is enough to register the rating type.
 */
import { expect, it } from 'vitest'
import { services } from '@/app/registry'
import '.'
it('x', () => expect([services.attributeTypes.get('rating')?.title, services.attributeTypeRating.name]).toEqual(['Rating', 'rating']))
