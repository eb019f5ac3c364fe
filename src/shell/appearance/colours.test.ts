import { expect, it } from 'vitest'
import { colours } from './colours.ts'

it.each<[string, number, boolean, string]>([
  ['#F8F8F8', 0.5, true, '#7c7c7c'],
  ['#303030', 0.5, true, '#6f6f6f'],
  ['#303030', 0.9, true, '#5c5c5c'],
  ['#ffffff', 0.9, false, '#e5e5e5'],
  ['#ffffff', 1.2, false, '#ffffff'],
  ['#000000', 0.9, true, '#3f3f3f'],
  ['#cc3300', 0.9, true, '#ff773f'],
  ['#cc3300', 0.9, false, '#b72d00'],
  // Just below and above the limit between dark and light.
  ['#7e7e7e', 0.5, true, '#bdbdbd'],
  ['#808080', 0.5, true, '#404040'],
])('%s by %d (inverting: %s) is %s', (colour, factor, autoInvert, expected) => {
  expect(colours.multiplyCssColour(colour, factor, autoInvert)).toBe(expected)
})

it.each([
  ['#666666', 0.5, 'light'],
  ['#808080', 0.5, 'dark'],
  ['#0579FC', 0.5, 'dark'],
  ['#a5a5a5', 0.8, 'light'],
  ['#a6a6a6', 0.8, 'dark'],
  ['#00ff00', 0.8, 'light'],
])('the text on %s at %d is %s', (colour, threshold, expected) => {
  expect(colours.contrastColour(colour, threshold, 'light', 'dark')).toBe(expected)
})

it('writes gradients and transparent colours', () => {
  expect(colours.getWebkitGradientImage('#ff0000')).toBe(
    '-webkit-gradient(linear, 50% 0%, 50% 100%, color-stop(0%, rgba(178,0,0,1)), ' +
      'color-stop(2%, rgba(255,0,0,1)), color-stop(100%, rgba(127,0,0,1)))',
  )
  expect(
    colours.getWebkitGradientImage('#ff0000', 'flat', '0.10').match(/rgba\(255,0,0,0\.10\)/g),
  ).toHaveLength(3)
  expect(colours.transparentColor('#8f8f8f', 0.5)).toBe('rgba(143,143,143,0.5)')
  expect(colours.hexToRgb('#fff')).toBeNull()
})
