/*
 * Checks that hues, shades and the lack of a colour get the expected words.
 */
import { expect, it } from 'vitest'
import { colorPickerPaletteColors } from '../colorPicker/colors'
import { colorName } from './colorName'

it('names colours by what they look like', () => {
  // #ff0011 has a hue of about 356 degrees, past Pink's end at 345.
  const names = [...colorPickerPaletteColors, '#000', '#ff8800', '#ff69b4', '#ff0011'].map(colorName)
  expect(names.map((name) => name.split(' ')[0])).toEqual(
    'Red Yellow Green Turquoise Purple Gray Gray White Black Orange Pink Red'.split(' '),
  )
  expect(colorName(null)).toBe('No color')
})
