import { access } from 'node:fs/promises'
import { join } from 'node:path'
import { folderOf } from './apps/apps.mjs'

const here = import.meta.dirname

/**
 * The file behind an address of the content network: "app/icons/cup.svg" for icons that every app can use,
 * "apps/<appcode>/images/…" for an app's own pictures, whose size folder ("75/") counts for nothing here.
 */
export async function pictureFile(path) {
  const [, icon] = /^app\/icons\/([\w-]+\.\w+)$/.exec(path) ?? []
  if (icon) return drawn(join(here, 'icons', icon))
  const [, appcode, picture] = /^apps\/([\w-]+)\/images\/(?:\d+\/)?([\w-]+\.\w+)$/.exec(path) ?? []
  const folder = picture && folderOf(appcode)
  return folder ? drawn(join(folder, 'images', picture)) : undefined
}

/** The player asks for some icons as PNG; all pictures here are drawn as SVG. */
async function drawn(file) {
  const exists = await access(file).then(
    () => true,
    () => false,
  )
  return exists ? file : file.replace(/\.png$/, '.svg')
}
