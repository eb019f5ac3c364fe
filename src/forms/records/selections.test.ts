import { beforeEach, expect, test, vi } from 'vitest'
import { allPanels } from '../../screen/index.ts'
import { startTestApp } from '../../shell/testApp.fixture.ts'
import { openRecordList } from './openRecordList.ts'
import type { RecordListOptions } from './types.ts'

beforeEach(() => startTestApp([]))

/** A list of cheeses, with what a person sees and does. */
function openCheeses(options: RecordListOptions) {
  const tapped: string[][] = []
  const data = ['Brie', 'Comté', 'Edam', 'Feta'].map((name) => ({ name }))
  const list = openRecordList('Cheese', {
    editMode: 'list',
    dataObject: { data },
    template: '{name}',
    listeners: [
      { event: 'itemtap', fn: (_list, _position, _row, _event, widget) => tapped.push(names(widget)) },
    ],
    ...options,
  })
  const names = ({ selection }: typeof list) => selection.map(({ data: { name } }) => String(name))
  const row = (name: string) => list.listPanel.getRow(data.findIndex((one) => one.name === name))
  return {
    list,
    data,
    /** What was picked at each call of the list's owner. */
    tapped,
    tap: (name: string) => row(name)?.click(),
    tapButton: (name: string) => row(name)?.querySelector('button')?.click(),
    picked: () => names(list),
    marked: () => data.flatMap(({ name }) => (row(name)?.matches('.viewdata-item-selected') ? name : [])),
    /** Presses a button of the message on top, and gives the message. */
    answer(button: string) {
      const box = allPanels().findLast(({ shown, config }) => shown && config.floating)
      const text = box?.el.textContent?.trim()
      const buttons = [...(box?.el.querySelectorAll('button') ?? [])]
      buttons.find(({ textContent }) => textContent?.trim() === button)?.click()
      return text
    },
  }
}

test('rows are picked in the order of the taps, up to the most that there may be', async () => {
  const cheeses = openCheeses({ multiSelect: true, selectable: true, maxSelectable: '2' })
  cheeses.tap('Edam')
  const before = cheeses.list.selection
  cheeses.tap('Brie')
  expect(cheeses.picked()).toEqual(['Edam', 'Brie'])
  expect(before).toHaveLength(1)
  cheeses.tap('Feta')
  await vi.waitFor(() => expect(cheeses.answer('OK')).toContain('Maximum number of options selected.'))
  expect(cheeses.marked()).toEqual(['Brie', 'Edam'])
  cheeses.tap('Edam')
  cheeses.tap('Feta')
  expect(cheeses.picked()).toEqual(['Brie', 'Feta'])
  expect(cheeses.tapped).toEqual([['Edam'], ['Edam', 'Brie'], ['Edam', 'Brie'], ['Brie'], ['Brie', 'Feta']])
})

test('where one row may be picked, another one replaces it after a question', async () => {
  const cheeses = openCheeses({ multiSelect: true, selectable: true, maxSelectable: 1 })
  cheeses.tap('Brie')
  cheeses.tap('Feta')
  await vi.waitFor(() => expect(cheeses.answer('Cancel')).toContain('Change Selection'))
  expect(cheeses.marked()).toEqual(['Brie'])
  cheeses.tap('Feta')
  await vi.waitFor(() => expect(cheeses.answer('Continue')).toContain('Change Selection'))
  await vi.waitFor(() => expect(cheeses.marked()).toEqual(['Feta']))
  expect(cheeses.tapped).toEqual([['Brie'], ['Brie'], ['Brie'], ['Feta']])
})

test('a list for one row replaces it without a question, also with a limit of one', () => {
  const cheeses = openCheeses({ selectable: '1', infobutton: true, maxSelectable: 1 })
  cheeses.tapButton('Brie')
  cheeses.tapButton('Feta')
  expect(cheeses.marked()).toEqual(['Feta'])
  cheeses.tapButton('Feta')
  expect(cheeses.marked()).toEqual([])
})

test('in rows with details only the button picks, and an entry opens its row again', () => {
  const cheeses = openCheeses({ selectable: 2, infobutton: 1 })
  cheeses.tapButton('Brie')
  expect(cheeses.tapped).toEqual([])
  cheeses.tap('Feta')
  expect(cheeses.tapped).toEqual([['Brie']])
  const [entry] = cheeses.list.selection
  expect(entry?.html).toContain('Brie')
  cheeses.list.close()
  entry?.fn?.()
  expect(cheeses.tapped).toHaveLength(2)
})

test('an earlier selection comes back, without the rows that are gone', () => {
  const chosen = { selectedValues: { Quantity: 2 } }
  const presetSelectedItems = [
    { index: 9, data: {} },
    { index: 2, data: chosen },
    { index: 0, data: {} },
  ]
  const cheeses = openCheeses({ selectable: 2, presetSelectedItems })
  expect(cheeses.picked()).toEqual(['Edam', 'Brie'])
  expect(cheeses.marked()).toEqual(['Brie', 'Edam'])
  expect(cheeses.data[2]).toMatchObject(chosen)
})
