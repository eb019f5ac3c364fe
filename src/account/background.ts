import { cssUrl } from '../ui/cssUrl.ts'

/** A colour such as "#224466", or the address of a picture that covers its panel, as a value of `background`. */
export function coveringBackground(background: unknown): string {
  if (typeof background !== 'string' || !background) return ''
  return background.startsWith('#') ? background : `${cssUrl(background)} center / cover no-repeat`
}
