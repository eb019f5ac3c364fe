import { phone, type PhoneFile } from '../../bridge/phone.ts'

type Callbacks<Value> = [success: (value: Value) => void, error: (reason: unknown) => void]

/** The pictures that the native shell keeps as files, by their numbers, as Base64. */
export const pictureFiles = {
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
  async remove(number: string): Promise<boolean> {
    const removed = use<true>(number, true, (file, success, error) => file.remove(() => success(true), error))
    return (await removed) ?? false
  },
}

/** Undefined when it fails. */
async function use<Value>(
  number: string,
  create: boolean,
  work: (file: PhoneFile, ...callbacks: Callbacks<Value>) => void,
): Promise<Value | undefined> {
  const name = `AF_photo${number}.txt`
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
