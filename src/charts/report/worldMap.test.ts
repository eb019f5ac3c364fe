import outlines from 'virtual:country-outlines'
import { expect, test } from 'vitest'
import { variables } from '../variables.ts'
import { countryNames } from './countryNames.ts'
import { countryPopup, worldMap } from './worldMap.ts'

test('every country has a name and an outline on the plane', () => {
  expect(Object.keys(outlines).sort()).toEqual(Object.keys(countryNames).sort())
  for (const shape of Object.values(outlines).flat()) {
    expect(shape).toMatch(/^(?:M \d+ \d+(?: L \d+ \d+){2,} Z ?)+$/)
    const numbers = shape.match(/\d+/g)?.map(Number) ?? []
    expect(Math.max(...numbers)).toBeLessThan(1200)
  }
})

test('a tap shows the figures of a country, and takes the mark off the last one', async () => {
  const data = [
    { label: 'Virgin Islands, British ', value: 3 },
    { label: 'Lao Peoples Democratic Republic', value: 4 },
    { label: 'Germany ', value: 5 },
    { label: 'Virgin Islands, British ', value: '6' },
  ]
  variables.response = { data, start_date: new Date() }
  const popup = countryPopup()
  const map = worldMap.createWorldMap()
  await worldMap.renderMap()
  const tap = (country: string) => {
    map.el.querySelector(`[data-country=${country}]`)?.dispatchEvent(new Event('click'))
    return popup.el.textContent?.replace(/\s+/g, ' ').trim()
  }
  const fillOf = (country: string) => worldMap.svg_borders[country]?.[0]?.style.fill

  expect(tap('VGB')).toBe('Virgin Islands, British Visits: 3Visits: 6')
  expect(tap('LAO')).toBe('Lao People’s Democratic RepublicVisits: 4')
  expect(fillOf('VGB')).toBe(worldMap.unselected_color)
  expect(tap('DEU')).toBe('Germany')
  expect(tap('DEU')).toBe('Germany')
  expect(fillOf('DEU')).toBe(worldMap.selected_color)
})
