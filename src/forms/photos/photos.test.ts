import { afterAll, beforeEach, describe, expect, test, vi } from 'vitest'
import type { PhoneFile } from '../../bridge/phone.ts'
import { dataStores } from '../../core/dataStores.ts'
import { local } from '../../core/local.ts'
import { platformInfo } from '../../core/platformInfo.ts'
import { state } from '../../core/state.ts'
import { startTestApp } from '../../shell/testApp.fixture.ts'
import type { FormWidget } from '../form.ts'
import { forms } from '../openForm.ts'
import { feature } from '../feature.ts'
import { photos, pictures } from '../photos.ts'
import { openRecordList } from '../records/openRecordList.ts'
import type { ViewDataWidget } from '../records/recordList.ts'
import { subforms } from '../subforms.ts'
import { FormImagePromise, olderPhotos } from './olderPhotos.ts'

/** The files of the phone, by name. */
let files: Map<string, string>
/** What the camera answers next; nothing when the user cancels. */
let shot: string | undefined

beforeEach(() => {
  state.app_ready = true
  localStorage.clear()
  state.widgets = {}
  files = new Map()
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.spyOn(platformInfo, 'isNative').mockReturnValue(true)
  vi.stubGlobal('plugins', {
    camera: {
      getPicture: (success: (picture: string) => void, error: () => void) => (shot ? success(shot) : error()),
    },
    files: { getFile },
  })
})

function getFile(
  name: string,
  { create }: { create: boolean },
  success: (file: PhoneFile) => void,
  error: (reason: unknown) => void,
): void {
  const text = files.get(name) ?? (create ? '' : undefined)
  if (text === undefined) return error('no such file')
  success({
    readText: (done) => setTimeout(() => done(text)),
    writeText: (written, done) => {
      files.set(name, written)
      done()
    },
    remove: (done) => {
      files.delete(name)
      done()
    },
  })
}

const photo = { type: 'image', name: 'photo', title: 'Photo' }

function makeForm(record?: Record<string, unknown>): FormWidget {
  return new forms.FormWidget('Report', { fields: { 1: photo }, data: record })
}

async function take(form: FormWidget, picture: string | undefined): Promise<void> {
  shot = picture
  photos.capture(form, 'photo')
  await new Promise((resolve) => setTimeout(resolve, 5))
}

test('a picture of the camera is a file, which a better one replaces and a sent form removes', async () => {
  const form = makeForm()
  await take(form, 'first')
  await take(form, undefined)
  expect(form.getData()).toEqual({ photo: 'VL#IMAGE#ID#1' })
  const isMarked = () => form.panel.el.querySelector('.fieldEl_image_selected') !== null
  expect(isMarked()).toBe(true)
  form.getField('photo')?.setValue()
  expect(isMarked()).toBe(false)
  await take(form, 'better')
  await vi.waitFor(() => expect([...files]).toEqual([['AF_photo2.txt', 'better']]))
  expect(local.getItem('AF_photo_count')).toBe('3')
  form.reset()
  await vi.waitFor(() => expect(files.size).toBe(0))
  expect(form.getData()).toEqual({ photo: '' })
})

test('a picture stays that is still being written while another form closes', async () => {
  const form = makeForm()
  const isTaken = take(form, 'first')
  await photos.removeUnused()
  await isTaken
  expect([form.getData(), ...files]).toEqual([{ photo: 'VL#IMAGE#ID#1' }, ['AF_photo1.txt', 'first']])
})

test('every reference gives way to its picture before a form is sent, and nothing else does', async () => {
  files = new Map([
    ['AF_photo1.txt', 'one'],
    ['AF_photo2.txt', 'two'],
  ])
  const data = {
    a: 'VL#IMAGE#ID#1',
    lines: [{ item: { b: 'VL#IMAGE#ID#2', c: 'WEBAPP#IMAGE#ID#3' } }],
    lost: 'WEBAPP#IMAGE#ID#4',
    gone: 'VL#IMAGE#ID#9',
    typed: 'VL#IMAGE#ID#1/../2',
    linked: 'imageFile:https://host/a.jpg',
  }
  const { typed, linked, gone } = data
  pictures['WEBAPP#IMAGE#ID#3'] = 'three'
  await photos.putInto(data)
  expect(data).toEqual({
    a: 'one',
    lines: [{ item: { b: 'two', c: 'three' } }],
    lost: '',
    gone,
    typed,
    linked,
  })
})

test('a picture that nobody has sent goes with its user, also when its form is no longer there', async () => {
  files.set('AF_photo9.txt', 'left')
  local.setItem('AF_photo_count', 10)
  feature.onUserChange?.({ hasLeft: true })
  await vi.waitFor(() => expect(files.size).toBe(0))
})

test.each(['imageFile:https://host/12.jpg', 'QmFzZTY0IG9mIGEgcGljdHVyZQ', 'VL#IMAGE#ID#7'])(
  'a field that holds %s can be cleared',
  (photo) => {
    const form = makeForm({ photo })
    photos.clear(form, 'photo')
    expect(form.getData()).toEqual({ photo: '' })
  },
)

test('nobody waits for ever for a browser that keeps silent about its pictures', async () => {
  vi.useFakeTimers()
  vi.stubGlobal('indexedDB', { open: () => ({}) })
  const address = photos.addressOf('WEBAPP#IMAGE#ID#70')
  await vi.advanceTimersByTimeAsync(6000)
  vi.useRealTimers()
  expect(await address).toBeUndefined()
})

test('older code has at once what needs no reading', () => {
  const data = { none: 'WEBAPP#IMAGE#ID#4' }
  expect(olderPhotos.build(makeForm(), data, undefined, new FormImagePromise())).toBe(false)
  expect(data).toEqual({ none: '' })
})

test('older code waits until all is read; its last step runs first', () => {
  const promise = new FormImagePromise()
  const steps: number[] = []
  promise.start('1')
  promise.start('1')
  promise.done(() => steps.push(1))
  promise.done(() => steps.push(2))
  promise.end('1')
  expect(steps).toEqual([])
  promise.end('1')
  promise.done(() => steps.push(3))
  expect(steps).toEqual([2, 1, 3])
})

describe('a record keeps its pictures', () => {
  const steps = { type: 'subform', name: 'Steps', title: 'Steps', option: { tab_id: '6' } }
  const tab = { name: 'viewdata', tab_parent_id: '0', as: 'false' }
  const jobs = { ...tab, tab_id: '5', label: 'Jobs', tab_blob: { 1: photo, 2: steps } }
  const parts = { ...tab, tab_id: '6', label: 'Steps', tab_blob: { 1: photo } }
  const picture = (number: number) => `VL#IMAGE#ID#${number}`

  /** The form that was opened last. */
  const form = (title = 'Jobs5') => state.widgets[`${title}form`] as FormWidget
  /** The files go a moment after the form. */
  const settle = () => new Promise((resolve) => setTimeout(resolve, 20))
  const stored = () => dataStores.getDataStore('Jobs').all()

  // The list below a closed form is drawn half a second later: the page has to be there.
  afterAll(() => new Promise((resolve) => setTimeout(resolve, 600)))

  async function openJob(): Promise<void> {
    await startTestApp([jobs, parts])
    files = new Map([1, 2].map((number) => [`AF_photo${number}.txt`, `old ${number}`]))
    local.setItem('AF_photo_count', 3)
    const step = { item: { photo: picture(2) } }
    dataStores.dataStore_addItem('Jobs', { photo: picture(1), Steps: [step] })
    openRecordList('Jobs').editItem(0)
  }

  async function changeStep(change: (step: FormWidget) => unknown): Promise<void> {
    const job = form()
    subforms.open(job, job.getField('Steps')!)
    const list = state.widgets.Stepsviewdata as ViewDataWidget
    list.editItem(0)
    await change(form('Steps6'))
    list.close()
  }

  test.each<[what: string, change: () => unknown, cancelled: number[], saved: number[]]>([
    ['another one is taken', () => take(form(), 'new'), [1, 2], [2, 3]],
    ['it is cleared', () => photos.clear(form(), 'photo'), [1, 2], [2]],
    ['a step is deleted', () => changeStep((step) => step.remove()), [1, 2], [1]],
    [
      'a step gets another',
      () =>
        changeStep(async (step) => {
          await take(step, 'new')
          step.saveAndClose()
        }),
      [1, 2],
      [1, 3],
    ],
  ])('until it is saved after %s', async (_, change, cancelled, saved) => {
    const numbers = () => [...files.keys()].map((name) => Number(/\d+/.exec(name)))
    await openJob()
    await change()
    form().close()
    await settle()
    expect(numbers()).toEqual(cancelled)

    await openJob()
    await change()
    form().saveAndClose()
    await settle()
    expect(numbers()).toEqual(saved)
  })

  test('also when a copy of it is changed or deleted', async () => {
    await openJob()
    dataStores.dataStore_addItem('Copies', stored()[0]?.item)
    form().remove()
    await settle()
    expect(stored()).toEqual([])
    expect(files.size).toBe(2)
  })

  test('and what a crash has left goes when the next form closes', async () => {
    await openJob()
    await take(form(), 'never saved')
    expect(files.size).toBe(3)
    // The page is gone without a word, and starts anew.
    const left = { ...localStorage }
    await openJob()
    Object.assign(localStorage, left)
    files.set('AF_photo3.txt', 'never saved')
    form().close()
    await settle()
    expect(files.size).toBe(2)
  })
})
