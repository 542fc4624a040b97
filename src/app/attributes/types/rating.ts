/*
 * Declares a type by name and title that can be filtered by.
 */
import type { AttributeTypeDescriptor } from '../descriptor'

export const attributeTypeRating: AttributeTypeDescriptor = { name: 'rating', title: 'Rating', filterable: true }
