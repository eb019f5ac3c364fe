/**
 * Cuts markup to so many characters that can be read, and closes the tags that are open there. A text that is short with
 * its markup stays as it is, without the suffix.
 */
export function cutHtml(source: string, length: number, suffix?: string): string {
  if (length >= source.length) return source
  const open: string[] = []
  let result = ''
  let count = 0
  let at = 0
  while (count < length && at < source.length) {
    if (source[at] !== '<') {
      result += source[at++]
      count++
      continue
    }
    const end = source.indexOf('>', at)
    if (end < 0) return result
    const tag = source.slice(at, end + 1)
    result += tag
    at = end + 1
    if (tag[1] === '/') open.pop()
    else open.push(tag.slice(1, -1).split(' ', 1)[0] ?? '')
  }
  const closing = open.reverse().filter((name) => name !== 'br')
  return result + (suffix ?? '') + closing.map((name) => `</${name}>`).join('')
}
