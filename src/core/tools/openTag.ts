/** Only these end a name or a value: a fixed blank is a sign like any other. */
const blank = String.raw`\t\n\f\r `
const value = `"[^"]*"|'[^']*'|("[^"]*|'[^']*|[^${blank}>]*)`
const attribute = `([^${blank}/>][^${blank}/>=]*)(?:[${blank}]*=[${blank}]*(?:${value}))?`
const tag = `[a-z][^${blank}/>]*(?:[${blank}/]|${attribute})*`
const tags = new RegExp(`<(?:${tag}|!(?=--)[^]*?--!?(?=>)|$)(>)?`, 'gi')

/**
 * The tag that a piece of HTML ends in, or nothing, and of the attribute there its name and what its value says so far. As in
 * browsers, quotes count only where a value begins, and a value without them runs up to a blank or ">".
 */
export function openTag(html: string): { tag: string; name: string; begun: string } {
  const [tag = '', name = '', begun = '', end] = [...html.matchAll(tags)].at(-1) ?? []
  return { tag: end ? '' : tag, name, begun }
}
