import { beforeEach, describe, expect, it, vi } from 'vitest'
import {
  Button,
  Component,
  Form,
  List,
  Panel,
  Store,
  TabPanel,
  TextField,
  Toolbar,
  componentById,
  pageMask,
} from './index.ts'

beforeEach(() => {
  document.body.replaceChildren()
})

/** Writes down the events of components, as "name event". */
function diary(parts: Record<string, Component>, events: string[]): string[] {
  const lines: string[] = []
  for (const [name, part] of Object.entries(parts)) {
    for (const event of events) part.on(event, () => void lines.push(`${name} ${event}`))
  }
  return lines
}

const life = ['render', 'beforeshow', 'show', 'activate', 'beforehide', 'hide', 'destroy']

describe('a panel', () => {
  it('tells its life in order, and nothing twice', () => {
    const panel = new Panel({ fullscreen: true })
    const lines = diary({ panel }, life)
    panel.hide()
    panel.show()
    panel.show()
    panel.hide()
    panel.hide()
    panel.show()
    panel.destroy()
    panel.hide()
    panel.show()
    panel.destroy()
    expect(lines.map((line) => line.replace('panel ', ''))).toEqual([
      'render',
      'beforeshow',
      'show',
      'beforehide',
      'hide',
      'beforeshow',
      'show',
      'beforehide',
      'hide',
      'destroy',
    ])
    expect(panel.isVisible()).toBe(false)
    expect(componentById(panel.id)).toBeUndefined()
  })

  it('keeps bars in order around its body and finds items at any depth', () => {
    const panel = new Panel({
      dockedItems: [
        { xtype: 'toolbar', itemId: 'head' },
        { xtype: 'toolbar', itemId: 'foot', dock: 'bottom' },
        { xtype: 'toolbar', itemId: 'second' },
      ],
      items: [{ items: [{ xtype: 'button', itemId: 'deep', text: 'Go' }] }],
    })
    const order = [...panel.el.children].map(
      (el) => panel.docked.find((bar) => bar.el === el)?.itemId ?? 'body',
    )
    expect(order).toEqual(['head', 'second', 'body', 'foot'])
    expect(panel.getComponent('deep')).toBeInstanceOf(Button)
  })

  it('masks the page while a modal floating panel is open, and a tap on the mask closes it', () => {
    const panel = new Panel({ floating: true, modal: true }).show()
    expect(pageMask.isVisible()).toBe(true)
    document.querySelector<HTMLElement>('.x-mask')?.click()
    expect(panel.isVisible()).toBe(false)
    expect(pageMask.isVisible()).toBe(false)
  })

  it('leaves the page below free once the mask has been taken away, and else gives it back', () => {
    const page = new Panel({ fullscreen: true }).show()
    const isFree = () => !page.el.hasAttribute('inert')
    const sheet = new Panel({ floating: true, modal: true }).show()
    const alert = new Panel({ floating: true, modal: true }).show()
    alert.hide()
    expect([isFree(), pageMask.isVisible()]).toEqual([false, true])
    pageMask.show('Wait')
    pageMask.giveBack()
    expect([isFree(), pageMask.isVisible()]).toEqual([false, true])
    pageMask.hide()
    expect([isFree(), sheet.isVisible()]).toEqual([true, true])
    sheet.hide()
    sheet.show()
    expect(isFree()).toBe(false)
    sheet.destroy()
  })

  it('that is made for one showing can be put away before it', () => {
    const panel = new Panel({ fullscreen: true, destroyOnHide: true })
    expect(panel.hide().show().isVisible()).toBe(true)
    expect(panel.hide().destroyed).toBe(true)
  })
})

describe('the tab panel', () => {
  const build = () => {
    const cards = { a: new Panel({ title: 'A' }), b: new Panel({ title: 'B' }) }
    const frame = new TabPanel({ fullscreen: true, items: [cards.a, cards.b] })
    return { frame, ...cards, lines: diary({ frame, ...cards }, [...life, 'beforecardswitch', 'cardswitch']) }
  }

  it('starts with its first card rendered and active, and switches in the promised order', () => {
    const { frame, b, lines } = build()
    frame.show()
    expect(lines).toEqual(['frame render', 'a render', 'a activate', 'frame beforeshow', 'frame show'])
    lines.length = 0
    expect(frame.setActiveItem(b)).toBe(true)
    expect(frame.setActiveItem(b)).toBe(false)
    expect(lines).toEqual([
      'frame beforecardswitch',
      'a beforehide',
      'a hide',
      'b render',
      'b beforeshow',
      'b show',
      'b activate',
      'frame cardswitch',
    ])
  })

  it('leaves everything as it was when the switch is refused', () => {
    const { frame, a, b } = build()
    frame.show()
    frame.on('beforecardswitch', () => false)
    frame.tabOf(b)?.el.click()
    expect(frame.activeItem).toBe(a)
    expect(a.isVisible()).toBe(true)
    expect(frame.tabOf(a)?.el.getAttribute('aria-selected')).toBe('true')
  })

  it('ends with the right card on show when a handler hides panels or switches again', () => {
    const { frame, a, b } = build()
    frame.show()
    frame.on('beforecardswitch', () => void a.hide())
    frame.on('cardswitch', (_: TabPanel, card: Component) => void (card === b && frame.setActiveItem(0)))
    frame.setActiveItem(b)
    expect([a.isVisible(), b.isVisible()]).toEqual([true, false])
  })
})

describe('a toolbar', () => {
  it('takes items out without ending them and puts them back', () => {
    const about = new Button({ text: 'About' })
    const bar = new Toolbar({ title: 'Café', items: [{ xtype: 'spacer' }, about] })
    bar.setItems([{ xtype: 'button', text: 'Edit' }])
    expect(about.destroyed).toBe(false)
    bar.setItems([{ xtype: 'spacer' }, about])
    expect(bar.el.lastElementChild?.contains(about.el)).toBe(true)
    expect(bar.el.textContent).toContain('About')
    expect(bar.el.textContent).not.toContain('Edit')
  })
})

describe('a list', () => {
  const show = (store: Store<{ name: string; kind?: string }>, more = {}) => {
    const list = new List({
      store,
      row: (record) => record.name,
      emptyText: 'Nothing yet',
      cls: 'mine',
      ...more,
    })
    new Panel({ fullscreen: true, items: [list] }).show()
    return list
  }
  const texts = (list: Component) =>
    [...list.el.querySelectorAll('.x-list-row')].map((row) => row.textContent)

  it('follows its store, from before its first drawing on', () => {
    const store = new Store<{ name: string }>()
    const record = { name: 'Tea' }
    const list = new List<{ name: string }>({ store, row: (one) => one.name, emptyText: 'Nothing yet' })
    store.add(record, { name: '<b>Scone</b>' })
    new Panel({ fullscreen: true, items: [list] }).show()
    expect(texts(list)).toEqual(['Tea', '<b>Scone</b>'])
    store.remove(record)
    expect(texts(list)).toEqual(['<b>Scone</b>'])
    store.load([])
    expect(list.el.textContent).toContain('Nothing yet')
  })

  it('keeps rows the only children of the element with the list classes', () => {
    const list = show(new Store([{ name: 'a' }, { name: 'b' }]))
    const parent = list.el.querySelector('.mine')
    expect([...(parent?.children ?? [])].every((child) => child.classList.contains('x-list-row'))).toBe(true)
    expect(parent?.childElementCount).toBe(2)
  })

  it('draws long lists in slices and reports taps with the position', async () => {
    const store = new Store(Array.from({ length: 900 }, (_, i) => ({ name: `row ${i}` })))
    const list = show(store)
    const drawn = texts(list).length
    expect(drawn).toBeLessThan(100)
    await vi.waitFor(() => expect(texts(list)).toHaveLength(900), 5000)
    const tapped = vi.fn()
    list.on('itemtap', (_: unknown, position: number) => tapped(position))
    list.getRow(899)?.click()
    expect(tapped).toHaveBeenCalledWith(899)
  })

  it('groups neighbours under headers', () => {
    const store = new Store([
      { name: 'a', kind: 'x' },
      { name: 'b', kind: 'x' },
      { name: 'c', kind: 'y' },
    ])
    const list = show(store, { groupBy: (record: { kind: string }) => record.kind })
    expect([...list.el.querySelectorAll('.x-list-header')].map((el) => el.textContent)).toEqual(['x', 'y'])
    expect(texts(list)).toEqual(['a', 'b', 'c'])
  })
})

describe('the second of two quick taps', () => {
  const taps: string[] = []
  let now = performance.now()
  const open = (name: string, onTap = () => {}) => {
    const tapped = () => {
      taps.push(name)
      onTap()
    }
    const button = new Button({ text: name, handler: tapped })
    return { panel: new Panel({ fullscreen: true, items: [button] }).show(), button }
  }
  /** As a finger does it: a click by code has no detail. */
  const tap = ({ el }: Component, place = 0) => {
    const at = { detail: 1, clientX: place, clientY: place, bubbles: true, cancelable: true }
    const click = new MouseEvent('click', at)
    Object.defineProperty(click, 'timeStamp', { value: now })
    el.dispatchEvent(click)
  }

  beforeEach(() => {
    taps.length = 0
    now += 10_000
  })

  it.each([
    ['misses what has opened there meanwhile', 100, 5, ['first']],
    ['hits it elsewhere on the screen', 100, 200, ['first', 'second']],
    ['hits it once the finger had time to look', 600, 5, ['first', 'second']],
  ])('%s', (_, pause, place, expected) => {
    let second = undefined as Button | undefined
    const { button } = open('first', () => (second = open('second').button))
    tap(button)
    now += pause
    if (second) tap(second, place)
    expect(taps).toEqual(expected)
  })

  it('counts where nothing has changed', () => {
    const { button } = open('more')
    tap(button)
    tap(button)
    expect(taps).toEqual(['more', 'more'])
  })
})

it('sends a form when Enter ends what was typed, not when it confirms a Japanese word', () => {
  const submit = vi.fn()
  const field = new TextField({ name: 'name' })
  new Form({ fullscreen: true, items: [field], listeners: { submit } }).show()
  const press = (how: KeyboardEventInit) =>
    field.control.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, ...how }))
  press({ keyCode: 229 })
  expect(submit).not.toHaveBeenCalled()
  // Keyboards of Android compose every word, and leave it so when Enter is tapped.
  press({ isComposing: true, keyCode: 13 })
  expect(submit).toHaveBeenCalledOnce()
})
