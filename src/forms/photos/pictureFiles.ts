import { phone, type PhoneFile } from '../../bridge/phone.ts'
import { withPhone } from '../../core/device.ts'
import { readJson } from '../../core/json.ts'
import { local } from '../../core/local.ts'

type Callbacks<Value> = [success: (value: Value) => void, error: (reason: unknown) => void]

/** The numbers of the files, as JSON: the phone can't be asked which there are. */
const listKey = 'AF_photo_files'

/** The pictures that the native shell keeps as files, by their numbers, as Base64. */
export const pictureFiles = {
  /** Those that may be there. */
  numbers(): string[] {
    const list = readJson(local.getItem(listKey))
    if (Array.isArray(list)) return list as string[]
    // Older versions have kept only the number that comes next.
    const next = Number(local.getItem('AF_photo_count')) || 1
    return Array.from({ length: next - 1 }, (_, before) => String(before + 1))
  },

  /** A new one: from now on it is removed when nothing refers to it. */
  note(number: string): void {
    keepList([...new Set([...pictureFiles.numbers(), number])])
  },

  /** Undefined when there is no such picture. */
  read(number: string): Promise<string | undefined> {
    return use<string>(number, false, (file, ...callbacks) => file.readText(...callbacks))
  },

  async write(number: string, picture: string): Promise<boolean> {
    const written = use<true>(number, true, (file, success, error) =>
      file.writeText(picture, () => success(true), error),
    )
    return (await written) ?? false
  },

  /** One that is gone already counts as removed. */
  async remove(number: string): Promise<void> {
    const removed = use<true>(number, true, (file, success, error) => file.remove(() => success(true), error))
    if (await removed) keepList(pictureFiles.numbers().filter((one) => one !== number))
  },
}

function keepList(numbers: readonly string[]): void {
  local.keep(listKey, JSON.stringify(numbers))
}

/** Undefined when it fails. */
async function use<Value>(
  number: string,
  create: boolean,
  work: (file: PhoneFile, ...callbacks: Callbacks<Value>) => void,
): Promise<Value | undefined> {
  const name = `AF_photo${number}.txt`
  await new Promise<void>(withPhone)
  try {
    return await new Promise<Value>((resolve, reject) => {
      const files = phone()?.plugins.files
      if (files) files.getFile(name, { create }, (file) => work(file, resolve, reject), reject)
      else throw new Error('This phone keeps no files')
    })
  } catch (error) {
    console.warn(`The picture ${name} could not be used`, error)
    return undefined
  }
}
