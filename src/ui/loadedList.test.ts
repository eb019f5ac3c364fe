import { beforeEach, expect, test, vi } from 'vitest'
import { person } from '../core/person.ts'
import { Panel } from '../screen/index.ts'
import { LoadedList, type LoadedListConfig } from './loadedList.ts'
import { toast } from './toast.ts'

interface Dish {
  name: string
}

/** Answers are given by hand, in any order. */
function show(config: Partial<LoadedListConfig<Dish>> = {}) {
  const answers: ((dishes: Dish[] | undefined) => void)[] = []
  const load = vi.fn((_from: number) => new Promise<Dish[] | undefined>((done) => answers.push(done)))
  const list = new LoadedList<Dish>({ load, row: ({ name }) => name, emptyText: 'No dishes', ...config })
  const panel = new Panel({ fullscreen: true, items: [list] })
  const answer = async (dishes: Dish[] | undefined, position = answers.length - 1) => {
    answers[position]?.(dishes)
    await new Promise((done) => setTimeout(done))
  }
  const tap = (name: string) =>
    [...list.el.querySelectorAll('button')].find((one) => one.textContent === name)?.click()
  const text = () => list.el.textContent?.replace(/\s+/g, ' ').trim()
  return { list, panel, load, answer, tap, text }
}

const dishes = (...names: string[]) => names.map((name) => ({ name }))

/** Has somebody look at the ends of lists that wait for it. */
let look = () => {}

beforeEach(() => {
  document.body.replaceChildren()
  const watched = new Map<object, (entries: object[]) => void>()
  look = () => [...watched.values()].forEach((tell) => tell([{ isIntersecting: true }]))
  const watch = class {
    observe: () => void
    constructor(tell: (entries: object[]) => void) {
      this.observe = () => watched.set(this, tell)
    }
    disconnect = () => watched.delete(this)
  }
  vi.stubGlobal('IntersectionObserver', watch)
})

test('it asks at the first look, says what became of it, and tries again', async () => {
  const { panel, load, answer, tap, text, list } = show()
  expect(load).not.toHaveBeenCalled()
  panel.show()
  expect(load).toHaveBeenCalledTimes(1)
  expect(list.el.querySelector('[aria-label=Loading]')).not.toBeNull()
  await answer(undefined)
  expect(text()).toBe('Could not be loaded Try Again')
  tap('Try Again')
  expect(text()).toBe('')
  await answer([])
  expect(text()).toBe('No dishes')
  panel.hide()
  panel.show()
  expect(load).toHaveBeenCalledTimes(2)
})

test('a refresh that fails keeps the rows; only the last answer counts, and none after the end', async () => {
  const notify = vi.spyOn(toast, 'af_notify')
  const { panel, list, answer, text } = show()
  panel.show()
  await answer(dishes('Tea'))
  void list.load()
  await answer(undefined)
  expect(text()).toBe('Tea')
  expect(notify).toHaveBeenCalledWith({ text: 'Could not be loaded' })

  void list.load()
  void list.load()
  await answer(dishes('New'), 3)
  await answer(dishes('Old'), 2)
  expect(text()).toBe('New')

  void list.load()
  panel.destroy()
  await answer(dishes('Late'))
  expect(list.store.getAt(0)).toEqual({ name: 'New' })
})

test('it loads page by page while there are more', async () => {
  const { panel, load, answer, tap, text } = show({ hasMore: (count) => count < 3 })
  panel.show()
  await answer(dishes('a', 'b'))
  expect(text()).toBe('abLoad More...')
  tap('Load More...')
  expect(load).toHaveBeenLastCalledWith(2)
  await answer(undefined)
  expect(text()).toBe('ab Could not be loaded Try Again')
  tap('Try Again')
  expect(load).toHaveBeenLastCalledWith(2)
  await answer(dishes('c'))
  expect(text()).toBe('abc')
})

test('another user sees nothing of what was there or on its way, but what is for everybody stays', async () => {
  const own = show({ hasMore: () => true })
  const shared = show({ isPublic: true })
  for (const one of [own, shared]) one.panel.show()
  await own.answer(dishes('Tea of Ann'))
  await shared.answer(dishes('Tea'))
  void own.list.load()
  person.changed()
  expect([own.text(), shared.text()]).toEqual(['', 'Tea'])
  await own.answer(dishes('Cake of Ann'))
  expect(own.text()).toBe('')
  expect(own.load).toHaveBeenCalledTimes(2)

  look()
  await own.answer(undefined)
  expect(own.text()).toBe('Could not be loaded Try Again')
  person.changed()
  look()
  await own.answer(dishes('Tea of Cara'))
  expect(own.text()).toBe('Tea of CaraLoad More...')
  expect(shared.load).toHaveBeenCalledOnce()
})
