import { phone } from '../bridge/phone.ts'
import { whileBlocked } from '../core/blocked.ts'
import { isRecord } from '../core/isRecord.ts'
import { local } from '../core/local.ts'
import { own } from '../core/own.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { helpers } from '../services/helpers.ts'
import { PhotoField } from './fields/photoField.ts'
import type { FormWidget } from './form.ts'
import type { FormField } from './formField.ts'
import { pictureFiles } from './photos/pictureFiles.ts'
import type { FormParent, FormValues } from './types.ts'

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

/** The pictures of forms. */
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

  /** Removes the picture files of a record that is being deleted. */
  async clean(data: FormValues): Promise<void> {
    const files = referencesIn(data).filter(({ isFile }) => isFile)
    await Promise.all(files.map(({ number }) => pictureFiles.remove(number)))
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

  /** Stores a new picture. One that takes another's place has its number, unless that may come back. */
  async keep(form: FormWidget, picture: string): Promise<void> {
    const field = served.get(form)
    served.delete(form)
    const photo = photoOf(field)
    if (!field || !photo) return
    const number = ownReference(form, photo)?.number ?? nextNumber()
    const reference = referenceTo(number)
    if (!photos.areFiles()) pictures[reference] = picture
    else if (!(await whileBlocked(pictureFiles.write(number, picture)))) return
    photo.take(reference)
    changed(form, field)
  },

  /** Takes the picture out of a field. A file that can't be removed stays, and so does the picture. */
  async clear(form: FormWidget, name: string): Promise<void> {
    const field = form.getField(name)
    const photo = photoOf(field)
    if (!field || !photo) return
    const reference = ownReference(form, photo)
    if (reference?.isFile && !(await pictureFiles.remove(reference.number))) return
    photo.clear()
    changed(form, field)
  },

  /** Pictures are files and not kept in the form. */
  areFiles(): boolean {
    return platformInfo.isNative()
  },
}

/** Whether the user can still take back what is done here, in this form or in one below. */
export function canBeCancelled(place: FormParent | undefined): boolean {
  return place !== undefined && (place.autosave === false || canBeCancelled(place.parent))
}

/** The picture that a new one may replace: after "Cancel" the record still has the one that it came with. */
function ownReference(form: FormWidget, photo: PhotoField): Reference | undefined {
  return toReference(canBeCancelled(form) ? photo.taken : photo.getValue())
}

function referenceTo(number: number | string): string {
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
}

function nextNumber(): string {
  let number = Number(local.getItem('AF_photo_count')) || 1
  // A full store goes on giving the same one.
  while (referenceTo(number) in pictures) number++
  local.keep('AF_photo_count', number + 1)
  return String(number)
}
