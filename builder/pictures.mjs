import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { foldersOf } from './apps/apps.mjs'

const here = import.meta.dirname

/**
 * The file behind an address of the content network: "app/icons/cup.svg" for icons that every app can use,
 * "apps/<appcode>/images/…" for an app's own pictures, whose size folder ("75/") counts for nothing here.
 */
export function pictureFile(path) {
  const [, icon] = /^app\/icons\/([\w-]+\.\w+)$/.exec(path) ?? []
  if (icon) return drawn(join(here, 'icons', icon))
  const [, appcode, kind, picture] =
    /^apps\/([\w-]+)\/(images|videos)\/(?:\d+\/)?([\w-]+\.\w+)$/.exec(path) ?? []
  if (!picture) return undefined
  return foldersOf(appcode)
    .map((folder) => drawn(join(folder, kind, picture)))
    .find(Boolean)
}

/**
 * The player asks for some icons as PNG, and data may name photographs; all pictures here are drawn as SVG. What it takes
 * for sound ends with "mp3"; the sounds here are wave files.
 */
function drawn(file) {
  return [file, file.replace(/\.\w+$/, '.svg'), file.replace(/\.mp3$/, '.wav')].find(existsSync)
}
