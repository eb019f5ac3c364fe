import { html, render, type TemplateResult } from 'lit-html'
import { expect, test, vi } from 'vitest'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { contentHooks } from '../shell/contentActions.ts'
import { listRow } from '../ui/listRow.ts'
import { directoryTab, gridSize } from './directoryTab.ts'
import { directionsButton, directionTab } from './directionTab.ts'
import { entryPicture } from './entryPicture.ts'
import { headTab, nextPosition } from './headTab.ts'
import { BarSlider, nearestStart } from './barSlider.ts'

const tab = (more: object): Tab => ({
  tab_id: '1',
  name: 'directory',
  label: 'Guide',
  tab_parent_id: '0',
  ...more,
})

test('the grid shows the categories that the featured bar leaves to it, larger on large screens', () => {
  const tab_blob = [
    { id: 1, type: 'standard' },
    null,
    { id: 2, type: 'standardTabLink' },
    { id: 3, type: 'rotating' },
    { id: 4, type: 'standard' },
  ]
  const shown = (more: object) => directoryTab.gridEntries(tab({ tab_blob, ...more })).map(({ id }) => id)
  expect(shown({ directory_featured_categoryId: '4' })).toEqual([1, 2, 4])
  expect(shown({ directory_featured_categoryId: '4', directory_featured_exclusive: 'true' })).toEqual([1, 2])

  const own = tab({ icon_width: '50', icon_height: '50', rows: '2' })
  expect(gridSize(own, 600)).toMatchObject({
    iconWidth: 80,
    iconHeight: 80,
    margin: 6,
    labelSize: 14,
    rows: 2,
  })
  expect(gridSize(tab({ icon_height: '50' }), 375)).toMatchObject({ iconWidth: 50, iconHeight: 50 })
  expect(gridSize(tab({}), 375)).toMatchObject({ iconWidth: 70, margin: 3, rows: 5, columns: 4 })
})

test('a patch makes the head of a tab by its id alone, and the tab is not another one of that name', () => {
  const heads = [1, 2].map((id) => tab({ tab_id: `${id}`, name: 'directoryHead', bg: `#00000${id}` }))
  state.json_Tab_buf = { tabs: [tab({ tab_id: '0', bg: '#000000' }), ...heads] }
  const groundOf = (tabId: string) => headTab.describe('directoryHead', 'Guide', false, tabId).bodyStyle
  expect(['2', ''].map(groundOf)).toEqual([
    expect.stringContaining('#000002'),
    expect.stringContaining('#000001'),
  ])
  // Without a ground of its own, the page below shows until the map is there.
  const { items, bodyStyle } = directionTab.describe('direction', 'Guide', true, '2')
  expect([items?.length, bodyStyle]).toEqual([1, expect.stringContaining('#000002')])
})

test('there is no way to a place that nobody has put on the map', () => {
  const opened = vi.spyOn(contentHooks, 'openChildBrowser').mockReturnValue(undefined)
  // The phone still looks for its position.
  state.currentPosForDirectory = {}
  for (const lat of ['0', '53.7']) {
    const place = tab({ tab_blob: { locations: [{ lat, long: '0' }] } })
    const { handler } = directionsButton(place) as { handler: () => void }
    handler()
  }
  expect(opened).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('?saddr=My+location&daddr=53.7,0#'))
})

test('names under icons have the colour of buttons, where it can be read', () => {
  const colourOf = (bg: string) => {
    const grid = directoryTab.describe('Guide', true, tab({ bg, tab_blob: [{ id: 1, type: 'standard' }] }))
    const { content } = grid?.items?.[0] as { content: TemplateResult }
    return /--accent: (#\w+)/.exec(String(content.values[0]))?.[1]
  }
  state.json_AppearanceInfo = { page_colour: '#ffffff', icon_bg: '#999900', button_bg: '#003366' }
  expect(['', '#ffffff', '#000000'].map(colourOf)).toEqual(['#003366', '#003366', '#999900'])
})

test('a picture that is missing leaves its place free, in the grid and in rows', () => {
  const markup = html`<img src="https://a.example/b.png" />`
  const places = [entryPicture('https://a.example/b.png'), listRow({ title: 'Pubs', icon: markup })]
  for (const place of places) {
    const box = document.createElement('div')
    render(place, box)
    const picture = box.querySelector('img')
    picture?.dispatchEvent(new Event('error'))
    expect(picture?.style.visibility).toBe('hidden')
  }
  const box = document.createElement('div')
  render(entryPicture(null), box)
  expect(box.innerHTML).toContain('visibility: hidden')
})

test('the featured bar goes to its end and back, and rests at the start of an item', () => {
  vi.useFakeTimers()
  const bar = document.createElement('div')
  Object.defineProperties(bar, { clientWidth: { value: 300 }, scrollWidth: { value: 700 } })
  // The widths are rounded: a browser may stop a pixel before the end that they give.
  const scrollTo = ({ left = 0 }: ScrollToOptions) => (bar.scrollLeft = Math.min(left, 399))
  bar.scrollTo = scrollTo as typeof bar.scrollTo
  const slider = new BarSlider(bar)
  slider.start()
  const positions = Array.from({ length: 6 }, () => {
    vi.advanceTimersByTime(5000)
    return bar.scrollLeft
  })
  expect(positions).toEqual([300, 399, 99, 0, 300, 399])
  slider.stop()
  vi.advanceTimersByTime(20_000)
  expect(bar.scrollLeft).toBe(399)
  expect(() => slider.start()).toThrow()
  vi.useRealTimers()

  const starts = [0, 73, 146]
  expect([0, 30, 37, 70, 73, 90, 200].map((position) => nearestStart(position, starts))).toEqual([
    undefined,
    0,
    73,
    undefined,
    undefined,
    73,
    146,
  ])
})

test('the arrow of a head goes on to the end, then back to the start', () => {
  const from = (scrollLeft: number) => nextPosition({ scrollLeft, clientWidth: 100, scrollWidth: 250 })
  expect([0, 100, 149, 150].map(from)).toEqual([100, 150, 0, 0])
})
