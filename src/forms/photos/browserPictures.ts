import { within } from '../../core/countdown.ts'
import { inDatabase, photoDatabase } from '../../core/inDatabase.ts'
import { local } from '../../core/local.ts'

/** How long the browser may take for one of them, in ms. */
const patience = 5000

/**
 * The pictures that a browser keeps for an app, by their numbers, as Base64: phones load the page anew while the camera is
 * open. Where it keeps none, they last until the page is left.
 */
export const browserPictures = {
  async numbers(): Promise<string[]> {
    const keys = (await use((pictures) => pictures.getAllKeys())) ?? []
    return keys.map(String).flatMap((key) => (key.startsWith(keyOf('')) ? key.slice(keyOf('').length) : []))
  },

  /** Undefined when there is no such picture. */
  read(number: string): Promise<string | undefined> {
    return use((pictures) => pictures.get(keyOf(number)) as IDBRequest<string | undefined>)
  },

  write(number: string, picture: string): Promise<unknown> {
    return use((pictures) => pictures.put(picture, keyOf(number)))
  },

  remove(number: string): Promise<unknown> {
    return use((pictures) => pictures.delete(keyOf(number)))
  },
}

function keyOf(number: string): string {
  return local.storageKey(`AF_photo${number}`)
}

/** Undefined when it fails, or stays silent: a form that waits for a picture could never be sent. */
async function use<T>(step: (pictures: IDBObjectStore) => IDBRequest<T>): Promise<T | undefined> {
  const done = inDatabase(photoDatabase, 'photos', step).catch(() => undefined)
  return within(patience, done, () => undefined)
}
