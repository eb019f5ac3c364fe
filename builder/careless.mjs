/** Their type says something: flags that count as texts alone, limits that are paths as texts, and ratings whose 0 is none. */
const exact = ['usesCheckin', 'usesQR', 'order_while_open', 'reviews', 'min', 'max', 'rating']

/** Another seed, another mood: `PLAYER_SEED` repeats a run. */
const seed = process.env.PLAYER_SEED ?? '1'

/**
 * A reply as the builder's services write it. They were made over many years: a number may be a text, what is empty is an
 * empty text, null or left out, lists have gaps, and an answer without an error may say so. The same request is always
 * answered in the same way.
 */
export function careless(reply, request) {
  if (!Array.isArray(reply.body) && !isRecord(reply.body)) return reply
  const body = write(reply.body, [request])
  const saysError = isRecord(body) && choice(2, request, 'error') === 1
  return { ...reply, body: saysError ? { error: null, ...body } : body }
}

function write(value, path) {
  const isEmpty = value === '' || value === null || (Array.isArray(value) && value.length === 0)
  if (isEmpty && path.length > 1) return [value, '', null, undefined][choice(4, ...path)]
  if (Array.isArray(value)) {
    const list = value.map((member, index) => write(member, [...path, index]))
    // Who asks for one thing gets it first.
    if (value.length > 0 && value.every(isRecord)) list.splice(1 + choice(value.length, ...path), 0, null)
    return list
  }
  if (isRecord(value)) {
    const members = Object.entries(value).map(([name, member]) => [name, write(member, [...path, name])])
    return Object.fromEntries(members.filter(([, member]) => member !== undefined))
  }
  // A column of a table has one type.
  const column = path.filter((part) => typeof part === 'string')
  const isNumeric = typeof value !== 'boolean' && String(Number(value)) === String(value)
  if (!isNumeric || exact.includes(column.at(-1))) return value
  return choice(2, ...column) === 0 ? String(value) : Number(value)
}

function isRecord(value) {
  return (
    typeof value === 'object' &&
    value !== null &&
    [Object.prototype, null].includes(Object.getPrototypeOf(value))
  )
}

/** One of so many, always the same for the same place. */
function choice(count, ...place) {
  let hash = 2166136261
  for (const sign of [seed, ...place].join('/')) hash = Math.imul(hash ^ sign.codePointAt(0), 16777619)
  return ((hash ^ (hash >>> 15)) >>> 0) % count
}
