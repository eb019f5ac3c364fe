import { existsSync, readdirSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'

const here = join(import.meta.dirname, 'areas')

/** The areas with sample tabs of their own. Looked up each time: a new one needs no restart. */
export function areaNames() {
  if (!existsSync(here)) return []
  return readdirSync(here).filter((name) => existsSync(join(here, name, 'tabs.json')))
}

export function areaFolder(area) {
  return join(here, area)
}

/** A JSON file of an area, for its endpoints. Its pictures are those of the area's own app. */
export async function areaJson(area, file, address) {
  return withAddresses(await readJson(join(here, area, file)), `wrenfold-${area}`, address)
}

export async function readJson(file) {
  return JSON.parse(await readFile(file, 'utf8'))
}

/** Puts addresses in the place of `{{services}}`, `{{cdn}}`, `{{icons}}` and `{{images}}`, the pictures of that app. */
export function withAddresses(document, appcode, address) {
  const cdn = `${address}/cdn`
  const text = JSON.stringify(document)
    .replaceAll('{{services}}', `${address}/services`)
    .replaceAll('{{cdn}}', cdn)
    .replaceAll('{{icons}}', `${cdn}/app/icons`)
    .replaceAll('{{images}}', `${cdn}/apps/${appcode}/images`)
  return JSON.parse(text)
}
