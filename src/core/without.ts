/** A list without the records that were taken out of it, each of them once. They may have been read anew since. */
export function without<T>(list: readonly T[], taken: readonly T[]): T[] {
  const texts = taken.map((record) => JSON.stringify(record))
  return list.filter((record) => {
    const position = texts.indexOf(JSON.stringify(record))
    if (position >= 0) texts.splice(position, 1)
    return position < 0
  })
}
