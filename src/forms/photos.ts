import { phone } from '../bridge/phone.ts'
import { whileBlocked } from '../core/blocked.ts'
import { deviceStore } from '../core/deviceStore.ts'
import { isRecord } from '../core/isRecord.ts'
import { local } from '../core/local.ts'
import { own } from '../core/own.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { Field } from '../screen/fields.ts'
import { allComponents } from '../screen/index.ts'
import { messageBox } from '../screen/messageBox.ts'
import { helpers } from '../services/helpers.ts'
import { alerts } from '../ui/alerts.ts'
import { noRoom } from '../ui/storeOrTell.ts'
import { PhotoField } from './fields/photoField.ts'
import type { FormWidget } from './form.ts'
import type { FormField } from './formField.ts'
import { browserPictures } from './photos/browserPictures.ts'
import { pictureFiles } from './photos/pictureFiles.ts'
import type { FormValues } from './types.ts'

/**
 * What a form's values hold in the place of a picture that was taken in it. In the native shell the picture is a file; in a
 * browser the page has it, and the browser keeps it for the next one.
 */
interface Reference {
  text: string
  isFile: boolean
  number: string
}

const addressPrefix = 'imageFile:'
const jpegPrefix = 'data:image/jpeg;base64,'
/** Shorter texts are no pictures. */
const leastPicture = 13

/** Pictures of a browser that this page has used, by the texts that stand for them. */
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
      referencesIn(data).map(async (reference) => {
        const { record, name, text, isFile } = reference
        const isNone = !isFile && !wasTaken(reference)
        // Older code takes what the page has without waiting.
        record[name] = own(pictures, text) ?? (isNone ? '' : await read(reference)) ?? (isFile ? text : '')
      }),
    )
  },

  /** Whether all pictures of a form can be read, or the user wants to send it without the lost ones. */
  async areThere(form: FormWidget): Promise<boolean> {
    const found = await Promise.all(referencesIn(form.getData()).filter(wasTaken).map(read))
    if (!found.includes(undefined)) return true
    const question = 'A photo of this form can no longer be found on this device. Send the form anyway?'
    return new Promise((resolve) => {
      messageBox.confirm('Photo Missing', question, (answer) => resolve(answer === 'yes'))
    })
  },

  /**
   * Removes the pictures that nothing refers to: no stored record, of whichever list, and no form that is there. Writes back
   * those in use that another window has removed.
   */
  async removeUnused(): Promise<void> {
    const store = photos.areFiles() ? pictureFiles : browserPictures
    const kept = await store.numbers()
    const held = Object.entries(pictures)
    if (kept.length + held.length === 0) return
    const used = numbersInUse()
    await Promise.all(kept.filter((number) => !used.has(number)).map((number) => store.remove(number)))
    // Another window may have removed what only a form of this one referred to.
    for (const [text, picture] of held) {
      const { number = '' } = toReference(text) ?? {}
      if (used.has(number) && !kept.includes(number)) await browserPictures.write(number, picture)
    }
  },

  /** Where the picture of a value can be seen; undefined when there is none, or it got lost. */
  async addressOf(value: string): Promise<string | undefined> {
    if (value.startsWith(addressPrefix)) return value.slice(addressPrefix.length)
    if (!photos.isPicture(value)) return undefined
    const reference = toReference(value)
    const picture = reference ? await read(reference) : value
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
    if (!photos.areFiles()) {
      pictures[reference] = picture
      void browserPictures.write(number, picture)
    } else if (!(await whileBlocked(pictureFiles.write(number, picture)))) {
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
  const [text = '', prefix, number] = /^(VL|WEBAPP)#IMAGE#ID#(\d+)$/.exec(String(value)) ?? []
  return number === undefined ? undefined : { text, isFile: prefix === 'VL', number }
}

/** Whether this app has given the number to a picture: a text with any other stands for none that could get lost. */
function wasTaken({ number }: Reference): boolean {
  return Number(number) < Number(local.getItem('AF_photo_count'))
}

/** Undefined when the picture got lost. */
async function read({ text, isFile, number }: Reference): Promise<string | undefined> {
  if (isFile) return pictureFiles.read(number)
  const picture = own(pictures, text) ?? (await browserPictures.read(number))
  if (picture) pictures[text] = picture
  return picture
}

interface FoundReference extends Reference {
  record: FormValues
  name: string
}

function referencesIn(record: FormValues): FoundReference[] {
  return Object.entries(record).flatMap(([name, value]): FoundReference[] => {
    if (Array.isArray(value))
      return value.flatMap((one) => (isRecord(one?.item) ? referencesIn(one.item) : []))
    const reference = typeof value === 'string' ? toReference(value) : undefined
    return reference ? [{ ...reference, record, name }] : []
  })
}

function photoOf(field: FormField | undefined): PhotoField | undefined {
  const control = field?.control
  return control instanceof PhotoField && !control.destroyed ? control : undefined
}

function changed(form: FormWidget, field: FormField): void {
  form.changed(field)
  if (form.autosave) form.save()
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
