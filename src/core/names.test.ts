import { expect, test } from 'vitest'
import { prices } from './prices.ts'
import { publishNames } from './names.ts'
import { publishNamespace } from './publish.ts'
import { state } from './state.ts'
import { feature as tools } from './lateNames.ts'
import { stringTools } from './tools/string.ts'
import { version, type Version } from './version.ts'

test('what patches replace on the page is what the player uses', () => {
  publishNames()
  tools.publish?.()
  publishNamespace()
  const page = globalThis as unknown as {
    zeroPadding: (text: string) => string
    currentTab: unknown
    vl: {
      tools: { string: typeof stringTools & { url: object } }
      app: { version: Version; Version: typeof Version }
    }
  }
  page.zeroPadding = () => 'patched'
  expect(prices.zeroPadding('a')).toBe('patched')
  page.currentTab = { tab_id: '7' }
  expect(state.currentTab?.tab_id).toBe('7')
  page.vl.tools.string.extractInteger = () => 42
  expect(stringTools.extractInteger('1')).toBe(42)
  expect(page.vl.tools.string.url).toHaveProperty('getParams')
  class Newest extends page.vl.app.Version {
    override toNumber(): number {
      return 99
    }
  }
  page.vl.app.version = new Newest()
  expect(version.toNumber('1')).toBe(99)
})
