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

test('all features together have names of their own, and each tab type one line that brings its code', async () => {
  const reported = vi.spyOn(errors, 'report').mockReturnValue()
  publishNamespace()
  for (const publish of [publishCore, publishUi, publishServices, publishShell, publishStart]) publish()
  registry.use(features)
  expect(await registry.loadEverything()).toBe(true)
  expect(reported.mock.calls).toEqual([])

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
