import { readFileSync } from 'node:fs'
import { expect, test, vi } from 'vitest'
import { errors } from './core/errors.ts'
import { publishNames as publishCore } from './core/names.ts'
import { publishNamespace } from './core/publish.ts'
import { registry } from './core/registry.ts'
import { features } from './features.ts'
import { publishNames as publishServices } from './services/names.ts'
import { publishNames as publishShell } from './shell/names.ts'
import { publishNames as publishStart } from './start/names.ts'
import { publishNames as publishUi } from './ui/names.ts'

test('all features together publish each name once, with all that patches know, and each tab type has one line that brings its code', async () => {
  const reported = vi.spyOn(errors, 'report').mockReturnValue()
  publishNamespace()
  for (const publish of [publishCore, publishUi, publishServices, publishShell, publishStart]) publish()
  registry.use(features)
  expect(await registry.loadEverything()).toBe(true)
  expect(reported.mock.calls).toEqual([])
  const known = readFileSync('src/publicNames.txt', 'utf8').trim().split('\n')
  expect(known.flatMap(missingIn)).toEqual([])

  const shown: string[] = []
  for (const source of features) {
    const { name, types, isCommon } = source
    const own = Object.keys((await source.load()).feature.tabTypes ?? {})
    shown.push(...own)
    if (!isCommon) expect(types, `the tab types of ${name}`).toEqual(expect.arrayContaining(own))
  }
  expect(shown).toEqual([...new Set(shown)])
})

test('what a feature needs is a feature', () => {
  const names = features.map(({ name }) => name)
  expect(names).toEqual(expect.arrayContaining(features.flatMap(({ needs = [] }) => needs)))
})

/** The names of a line that are gone. Members stand behind their module: "vl.storage.local: getItem setItem". */
function missingIn(line: string): string[] {
  const [names = '', path = ''] = line.split(': ').reverse()
  const steps = path.split('.').filter(Boolean)
  const place = steps.reduce<unknown>((at, step) => Object(at)[step], globalThis)
  return names.split(' ').flatMap((name) => (name in Object(place) ? [] : `${path} ${name}`))
}
