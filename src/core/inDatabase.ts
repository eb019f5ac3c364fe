/** The pictures of forms. */
export const photoDatabase = 'playerPhotos'

/**
 * Does one thing with what the browser keeps besides texts, such as keys and pictures: a database has one store. Fails where
 * the browser refuses it.
 *
 *     const picture = await inDatabase(photoDatabase, 'photos', (photos) => photos.get(7))
 */
export async function inDatabase<T>(
  name: string,
  store: string,
  step: (records: IDBObjectStore) => IDBRequest<T>,
): Promise<T> {
  const opening = indexedDB.open(name)
  opening.onupgradeneeded = () => opening.result.createObjectStore(store)
  const database = await result(opening)
  try {
    return await result(step(database.transaction(store, 'readwrite').objectStore(store)))
  } finally {
    database.close()
  }
}

function result<T>(asked: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    asked.onsuccess = () => resolve(asked.result)
    asked.onerror = () => reject(asked.error ?? new Error('No database'))
  })
}
