import { phone } from '../bridge/phone.ts'
import { whileBlocked } from '../core/blocked.ts'
import { deviceStore } from '../core/deviceStore.ts'
import { isRecord } from '../core/isRecord.ts'
import { local } from '../core/local.ts'
import { own } from '../core/own.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { Field } from '../screen/fields.ts'
import { allComponents } from '../screen/index.ts'
import { helpers } from '../services/helpers.ts'
import { alerts } from '../ui/alerts.ts'
import { noRoom } from '../ui/storeOrTell.ts'
import { PhotoField } from './fields/photoField.ts'
import type { FormWidget } from './form.ts'
import type { FormField } from './formField.ts'
import { pictureFiles } from './photos/pictureFiles.ts'
import type { FormValues } from './types.ts'

/**
 * What a form's values hold in the place of a picture that was taken in it. In the native shell the picture is a file; in a
 * browser the page keeps it.
 */
interface Reference {
  isFile: boolean
  number: string
}

const addressPrefix = 'imageFile:'
const jpegPrefix = 'data:image/jpeg;base64,'
/** Shorter texts are no pictures. */
const leastPicture = 13

/** Pictures taken in a browser, by the texts that stand for them. They last until the page is left. */
export const pictures: Record<string, string> = {}

/** The field of each form that the next picture is for. */
const served = new WeakMap<FormWidget, FormField>()

/**
 * The pictures of forms. Every picture that is taken has a file of its own, so that "Cancel" brings back the one before, and
 * a file goes once nothing refers to it any more.
 */
export const photos = {
  /** Puts the pictures themselves, as Base64, in the place of the texts that stand for them, also in subforms' records. */
  async putInto(data: FormValues): Promise<void> {
    await Promise.all(
      referencesIn(data).map(async ({ record, name, text, isFile, number }) => {
        if (isFile) record[name] = (await pictureFiles.read(number)) ?? text
        else record[name] = own(pictures, text) ?? ''
      }),
    )
  },

  /** Removes the files that nothing refers to: no stored record, of whichever list, and no form that is there. */
  async removeUnused(): Promise<void> {
    const files = photos.areFiles() ? pictureFiles.numbers() : []
    if (files.length === 0) return
    const used = numbersInUse()
    await Promise.all(
      files.filter((number) => !used.has(number)).map((number) => pictureFiles.remove(number)),
    )
  },

  /** Where the picture of a value can be seen; undefined when there is none, or it got lost. */
  async addressOf(value: string): Promise<string | undefined> {
    if (value.startsWith(addressPrefix)) return value.slice(addressPrefix.length)
    if (!photos.isPicture(value)) return undefined
    const reference = toReference(value)
    const stored = reference?.isFile ? await pictureFiles.read(reference.number) : own(pictures, value)
    const picture = reference ? stored : value
    return picture && jpegPrefix + picture
  },

  isPicture(value: string): boolean {
    return value.length >= leastPicture
  },

  /** Takes a picture for a field, or lets the user choose one when a source is given. Only the native shell can. */
  capture(form: FormWidget, name: string, source?: unknown): void {
    photos.serve(form, name)
    const giveUp = () => photos.giveUp(form)
    if (helpers.simulatorWarning(giveUp)) return
    phone()?.plugins.camera?.getPicture((picture) => void photos.keep(form, picture), giveUp, {
      source: source ? 'library' : 'camera',
      quality: 90,
      width: 700,
      height: 700,
      correctOrientation: true,
    })
  },

  /** The next picture that the form gets is for this field. */
  serve(form: FormWidget, name: string): void {
    const field = form.getField(name)
    if (field) served.set(form, field)
  },

  /** No picture came: the field keeps what it has. */
  giveUp(form: FormWidget): void {
    served.delete(form)
  },

  /** Stores a new picture. */
  async keep(form: FormWidget, picture: string): Promise<void> {
    const field = served.get(form)
    served.delete(form)
    const photo = photoOf(field)
    if (!field || !photo) return
    const number = freeNumber()
    const reference = referenceTo(number)
    if (!photos.areFiles()) pictures[reference] = picture
    else if (!(await whileBlocked(pictureFiles.write(number, picture)))) {
      alerts.alertSorry(noRoom)
      return
    }
    photo.take(reference)
    // Not before the field refers to it: other forms may close while it is being written.
    local.keep('AF_photo_count', Number(number) + 1)
    if (photos.areFiles()) pictureFiles.note(number)
    changed(form, field)
  },

  /** Takes the picture out of a field. */
  clear(form: FormWidget, name: string): void {
    const field = form.getField(name)
    const photo = photoOf(field)
    if (!field || !photo) return
    photo.setValue('')
    changed(form, field)
  },

  /** Pictures are files and not kept in the form. */
  areFiles(): boolean {
    return platformInfo.isNative()
  },
}

function referenceTo(number: string): string {
  return `${photos.areFiles() ? 'VL' : 'WEBAPP'}#IMAGE#ID#${number}`
}

/** Only digits may follow the prefix: any other text is the user's own. */
function toReference(value: unknown): Reference | undefined {
  const [, prefix, number] = /^(VL|WEBAPP)#IMAGE#ID#(\d+)$/.exec(String(value)) ?? []
  return number === undefined ? undefined : { isFile: prefix === 'VL', number }
}

interface FoundReference extends Reference {
  record: FormValues
  name: string
  text: string
}

function referencesIn(record: FormValues): FoundReference[] {
  return Object.entries(record).flatMap(([name, value]): FoundReference[] => {
    if (Array.isArray(value))
      return value.flatMap((one) => (isRecord(one?.item) ? referencesIn(one.item) : []))
    const reference = typeof value === 'string' ? toReference(value) : undefined
    return reference ? [{ ...reference, record, name, text: value as string }] : []
  })
}

function photoOf(field: FormField | undefined): PhotoField | undefined {
  const control = field?.control
  return control instanceof PhotoField && !control.destroyed ? control : undefined
}

function changed(form: FormWidget, field: FormField): void {
  form.changed(field)
  if (photos.areFiles() && form.autosave) form.save()
  void photos.removeUnused()
}

function freeNumber(): string {
  const used = numbersInUse()
  let number = Number(local.getItem('AF_photo_count')) || 1
  // The count may have got lost, and other apps on the phone have counts of their own.
  while (used.has(String(number))) number++
  return String(number)
}

/** Those that stored records refer to, or fields that are there. */
function numbersInUse(): Set<string | undefined> {
  const texts = deviceStore.keys().map((key) => deviceStore.getItem(key) ?? '')
  const stored = texts.flatMap((text) => [...text.matchAll(/#IMAGE#ID#(\d+)/g)].map(([, number]) => number))
  const fields = allComponents().filter((component) => component instanceof Field)
  const held = fields.flatMap((field) => referencesIn({ value: field.getValue() }))
  return new Set([...stored, ...held.map(({ number }) => number)])
}
