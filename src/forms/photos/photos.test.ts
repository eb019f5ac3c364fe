import { beforeEach, expect, test, vi } from 'vitest'
import type { PhoneFile } from '../../bridge/phone.ts'
import { local } from '../../core/local.ts'
import { platformInfo } from '../../core/platformInfo.ts'
import { state } from '../../core/state.ts'
import type { FormWidget } from '../form.ts'
import { forms } from '../openForm.ts'
import { photos, pictures } from '../photos.ts'
import type { FormOptions } from '../types.ts'
import { FormImagePromise } from './olderPhotos.ts'

/** The files of the phone, by name. */
let files: Map<string, string>
/** What the camera answers next; nothing when the user cancels. */
let shot: string | undefined

beforeEach(() => {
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

function makeForm(record?: Record<string, unknown>, options: FormOptions = {}): FormWidget {
  const fields = { 1: { type: 'image', name: 'photo', title: 'Photo' } }
  return new forms.FormWidget('Report', { fields, data: record, ...options })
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
  await take(form, 'better')
  expect([...files]).toEqual([['AF_photo1.txt', 'better']])
  expect(local.getItem('AF_photo_count')).toBe('2')
  form.reset()
  await vi.waitFor(() => expect(files.size).toBe(0))
  expect(form.getData()).toEqual({ photo: '' })
})

test.each<[what: string, change: (form: FormWidget) => Promise<void>]>([
  ['a better one', (form) => take(form, 'better')],
  ['clearing it', (form) => photos.clear(form, 'photo')],
  ['deleting its record', (form) => form.remove()],
])('the picture of a record is still there for "Cancel" after %s', async (_, change) => {
  files.set('AF_photo1.txt', 'first')
  local.setItem('AF_photo_count', 2)
  await change(makeForm({ photo: 'VL#IMAGE#ID#1' }, { parent: { autosave: false } }))
  expect(files.get('AF_photo1.txt')).toBe('first')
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

  await photos.clean({ typed, lines: [{ item: { b: 'VL#IMAGE#ID#2' } }] })
  expect([...files.keys()]).toEqual(['AF_photo1.txt'])
})

test.each(['imageFile:https://host/12.jpg', 'QmFzZTY0IG9mIGEgcGljdHVyZQ', 'VL#IMAGE#ID#7'])(
  'a field that holds %s can be cleared',
  async (photo) => {
    const form = makeForm({ photo })
    await photos.clear(form, 'photo')
    expect(form.getData()).toEqual({ photo: '' })
  },
)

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
