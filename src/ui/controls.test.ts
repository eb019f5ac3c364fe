import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { dataStores } from '../core/dataStores.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { state } from '../core/state.ts'
import { Panel } from '../screen/index.ts'
import { AccordionLayout } from './accordion.ts'
import { gradientStops } from './iconPainter.ts'
import { ImageViewer } from './imageViewer.ts'
import { ModalActionSheet, type SheetOptions } from './modalActionSheet.ts'
import { Sketch } from './sketch.ts'
import { TitledPicker } from './titledPicker.ts'
import { valuePicker } from './valuePicker.ts'

beforeEach(() => {
  vi.useFakeTimers()
  // Movements end at once.
  vi.stubGlobal('matchMedia', () => ({ matches: true }))
  state.app_width = 375
  state.app_height = 667
})

afterEach(() => {
  vi.useRealTimers()
  document.body.replaceChildren()
})

describe('the choice sheet', () => {
  const open = (options: SheetOptions = {}) => {
    const callback = vi.fn<NonNullable<SheetOptions['callback']>>()
    return { callback, sheet: new ModalActionSheet({ callback, ...options }) }
  }
  const buttons = (sheet: ModalActionSheet) => [
    ...(sheet.panel?.el.querySelectorAll<HTMLElement>('.mas_button') ?? []),
  ]

  it('offers Cancel, which tells the callback and ends the sheet', () => {
    const { sheet, callback } = open()
    expect(buttons(sheet).map((one) => one.textContent?.trim())).toEqual(['Cancel'])
    buttons(sheet)[0]?.click()
    expect(callback.mock.calls[0]?.slice(0, 2)).toMatchObject([{ ref: 'cancel' }, { type: 'buttonPress' }])
    expect(sheet.panel?.destroyed).toBe(true)
  })

  it('takes Escape for Cancel, and stays when there is none', () => {
    const escape = (sheet: ModalActionSheet) =>
      sheet.panel?.el.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }))
    const { sheet, callback } = open()
    escape(sheet)
    expect(callback.mock.lastCall?.[0]).toMatchObject({ ref: 'cancel' })
    expect(sheet.panel?.isVisible()).toBe(false)
    const must = open({ showCancelButton: false, buttons: [{ title: 'Allow', ref: 'allow' }] })
    escape(must.sheet)
    expect(must.sheet.panel?.isVisible()).toBe(true)
  })

  it('stays open when a callback or a button says false', () => {
    const data = [{ html: '<b>10:00</b>', group: 'Today', timeslot: 3 }]
    const { sheet, callback } = open({
      data,
      buttons: [{ title: 'Next', ref: 'next', onTap: () => false }],
    })
    callback.mockReturnValueOnce(true)
    buttons(sheet)[0]?.click()
    expect(sheet.panel?.isVisible()).toBe(true)
    callback.mockReturnValueOnce(false)
    sheet.panel?.el.querySelector<HTMLElement>('.x-list-row')?.click()
    expect(sheet.panel?.isVisible()).toBe(true)
    sheet.panel?.el.querySelector<HTMLElement>('.x-list-row b')?.click()
    expect(callback.mock.lastCall?.[0]).toBe(data[0])
    expect(sheet.panel?.isVisible()).toBe(false)
    // Nothing brings it back.
    vi.runAllTimers()
    expect(sheet.panel?.isVisible()).toBe(false)
  })

  it('keeps one Cancel button, also when the others change', () => {
    const { sheet } = open({ width: ModalActionSheet.COMFORTABLE_MAX, scroll: true, destroyOnHide: false })
    sheet.setButtons([{ title: 'Save', ref: 'save' }])
    expect(buttons(sheet).map((one) => one.className.match(/_ref_\w+/)?.[0])).toEqual([
      '_ref_save',
      '_ref_cancel',
    ])
    expect(sheet.panel?.el.style).toMatchObject({ width: '355px' })
    expect(sheet.panel?.body.classList.contains('x-scroller')).toBe(true)
    sheet.hide()
    expect(sheet.panel?.destroyed).toBe(false)
    sheet.show()
    expect(sheet.panel?.isVisible()).toBe(true)
  })
})

describe('the value picker', () => {
  it('stays open until its callback closes it, and gives way to the next', () => {
    const callback = vi.fn()
    valuePicker.AF_valuePicker(
      'Location',
      callback,
      { data: [{ item: 'High <Street>' }] },
      { required: true },
    )
    const first = valuePicker.AF_valuePicker_panel
    document.querySelector<HTMLElement>('.x-mask')?.click()
    expect(first?.el.querySelector('button')).toBeNull()
    const row = first?.el.querySelector<HTMLElement>('.x-list-row')
    row?.click()
    expect(row?.textContent).toContain('High <Street>')
    expect(callback).toHaveBeenCalledWith(0, row, expect.any(Event))
    expect(first?.isVisible()).toBe(true)

    valuePicker.AF_valuePicker('Location', callback, { data: [] })
    expect(first?.destroyed).toBe(true)
    expect(document.getElementById('AF_valuePicker_form')?.textContent).toContain('No Entries')
  })

  it('forgets a stored entry that is swiped away', () => {
    dataStores.dataStore_addItem('memory', 'Old')
    dataStores.dataStore_addItem('memory', 'New')
    valuePicker.AF_valuePicker('Memory', vi.fn(), { dataStore_name: 'memory' })
    const rows = () => document.querySelectorAll('.x-list-row')
    rows()[0]?.dispatchEvent(new PointerEvent('pointerdown', { clientX: 200, bubbles: true }))
    rows()[0]?.dispatchEvent(new PointerEvent('pointermove', { clientX: 100, bubbles: true }))
    expect(Array.from(rows(), (row) => row.textContent?.trim())).toEqual(['New'])
    expect(dataStores.getDataStore('memory').getCount()).toBe(1)
  })
})

it('a picture that is tapped opens, not the first one', () => {
  const viewer = new ImageViewer({ images: [{ url: 'a.png' }, { url: 'b.png' }] })
  const form = new Panel({ items: [viewer.carousel] })
  form.show()
  viewer.carousel.next()
  viewer.carousel.body.click()
  expect(viewer.popup.isVisible()).toBe(true)
  expect(viewer.popup.getActiveIndex()).toBe(1)
  form.destroy()
})

describe('the sketch pad', () => {
  it.each<[string, string | false, (sketch: Sketch) => void, unknown[]]>([
    ['false when nothing was drawn', false, () => {}, [false]],
    ['the earlier drawing as long as that is not on the canvas', 'iVBOR', () => {}, ['iVBOR']],
    ['false after it was cleared', 'iVBOR', (sketch: Sketch) => sketch.clear(), [false]],
  ])('hands back %s', (_, data, act, expected) => {
    const results: unknown[] = []
    const sketch = new Sketch({ data, onDone: (result) => results.push(result) })
    sketch.show()
    vi.runAllTimers()
    act(sketch)
    sketch.done()
    expect(results).toEqual(expected)
    expect(sketch.panel().isVisible()).toBe(false)
  })

  it('only says why in the simulator', () => {
    vi.spyOn(platformInfo, 'isSimulator').mockReturnValue(true)
    const onDone = vi.fn()
    const sketch = new Sketch({ onDone })
    sketch.show()
    vi.runAllTimers()
    expect(sketch.panel().el.textContent).toContain('Drawing not supported on the online simulator')
    sketch.done()
    expect(onDone).not.toHaveBeenCalled()
  })
})

it('gives the picked values by the names of titled columns, which can change while it is open', () => {
  const days = (count: number) =>
    Array.from({ length: count }, (_, day) => ({ text: `${day + 1}`, value: day + 1 }))
  const picker = new TitledPicker({
    title: 'Select Time',
    slots: [
      { name: 'month', data: [{ text: 'January', value: 1 }] },
      { name: 'day', title: 'Day', data: days(31), value: 30 },
    ],
  })
  const events: unknown[] = []
  picker.on('pick', (_: unknown, values: object) => void events.push(['pick', values]))
  picker.on('change', (_: unknown, values: object) => void events.push(['change', values]))
  picker.show()
  const titles = picker.el.querySelectorAll('.x-picker-slot-title')
  expect(Array.from(titles, (title) => title.textContent)).toEqual(['\u00a0', 'Day'])
  expect(picker.el.querySelector('.ux-picker-title')?.textContent).toBe('Select Time')

  picker.getSlot('day')?.el.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowDown' }))
  expect(events).toEqual([['pick', { month: 1, day: 31 }]])
  picker.getSlot('day')?.setData(days(28))
  expect(picker.getValue()).toEqual({ month: 1, day: 1 })
  picker.setValue({ day: 14, year: 2020 })
  picker.done()
  expect(events.slice(1)).toEqual([['change', { month: 1, day: 14 }]])
})

it('opens one section of an accordion at a time, each after its movement', () => {
  const accordion = new AccordionLayout({
    items: ['a', 'b', 'c'].map((title) => ({ title, content: title })),
  })
  new Panel({ fullscreen: true, items: [accordion] }).show()
  const open = () =>
    accordion.items.filter((item) => accordion.isExpanded(item)).map((item) => item.el.textContent)
  const tap = (position: number, wait: number) => {
    accordion.el.querySelectorAll<HTMLElement>('.header_bar')[position]?.click()
    vi.advanceTimersByTime(wait)
  }
  expect(accordion.el.querySelectorAll('.header_bar')).toHaveLength(3)
  tap(0, 299)
  expect(open()).toEqual([])
  // Too early to close it: it opens once more.
  tap(0, 300)
  expect(open()).toEqual(['a'])
  tap(1, 100)
  tap(2, 300)
  expect(open()).toEqual(['c'])
  tap(2, 300)
  expect(open()).toEqual([])
})

it.each([
  [
    'linear-gradient(rgb(1, 2, 3) 0%, rgba(4, 5, 6, 0.5) 5%, rgb(7, 8, 9) 100%)',
    [
      [0, 'rgb(1, 2, 3)'],
      [0.05, 'rgba(4, 5, 6, 0.5)'],
      [1, 'rgb(7, 8, 9)'],
    ],
  ],
  [
    '-webkit-gradient(linear, 0% 0%, 0% 100%, from(rgb(1, 2, 3)), color-stop(0.02, rgb(4, 5, 6)), color-stop(50%, rgb(4, 5, 6)), to(rgb(7, 8, 9)))',
    [
      [0, 'rgb(1, 2, 3)'],
      [0.02, 'rgb(4, 5, 6)'],
      [0.5, 'rgb(4, 5, 6)'],
      [1, 'rgb(7, 8, 9)'],
    ],
  ],
  ['url("icon.png")', []],
])('paints icons with the gradient %s', (image, stops) => {
  expect(gradientStops(image).map(({ at, colour }) => [at, colour])).toEqual(stops)
})
