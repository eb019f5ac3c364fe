import { readJson } from '../json.ts'

export const printable = {
  /** Only the characters from the blank to "~": some services send others between the parts of their JSON. */
  removeInvalidChar(text: string | null | undefined): string {
    return (text ?? '').replace(/[^ -~]/g, '')
  },
}

/** The value of a JSON text from such a service. Where it can be read as it came, its texts keep the letters of all languages. */
export function readPrintable(text: string): unknown {
  return readJson(text) ?? readJson(printable.removeInvalidChar(text))
}
