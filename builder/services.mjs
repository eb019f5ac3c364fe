import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'

const folder = join(import.meta.dirname, 'services')
const files = readdirSync(folder).filter((name) => name.endsWith('.mjs'))
const services = await Promise.all(
  files.map(async (file) => ({ file, ...(await import(pathToFileURL(join(folder, file)))) })),
)

/** "METHOD path" → function of the request, giving the reply: those of all files in services/. */
export const endpoints = joined(services.map(({ file, endpoints }) => [file, endpoints]))

/** What the services remember. A reset makes a new one. */
export function createWorld() {
  return joined(services.map(({ file, remember }) => [file, remember?.()]))
}

/** The settings with which the served player reaches the services. */
export function playerSettings(address) {
  return joined(services.map(({ file, settings }) => [file, settings?.(address)]))
}

/** One record of many. A name that two files have is a mistake: one of them would never be used. */
function joined(parts) {
  const whole = {}
  const owners = new Map()
  for (const [file, part = {}] of parts) {
    for (const [name, value] of Object.entries(part)) {
      if (owners.has(name)) throw new Error(`services/: ${owners.get(name)} and ${file} both have "${name}"`)
      owners.set(name, file)
      whole[name] = value
    }
  }
  return whole
}
