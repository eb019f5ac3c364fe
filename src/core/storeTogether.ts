import { local } from './local.ts'

/** Keeps texts that belong together, or none of them: then it throws, like `local.setItem`, and leaves those from before. */
export function storeTogether(texts: Readonly<Record<string, string>>): void {
  const before = Object.keys(texts).map((key) => [key, local.getItem(key)] as const)
  try {
    for (const [key, text] of Object.entries(texts)) local.setItem(key, text)
  } catch (error) {
    for (const [key, text] of before) {
      // A store without any room may refuse the old text, too.
      if (text === null) local.removeItem(key)
      else local.keep(key, text)
    }
    throw error
  }
}
