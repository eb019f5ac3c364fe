import { expect, test, vi } from 'vitest'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { facebook, network } from './facebook.ts'
import { twitter } from './twitter.ts'

test('a list goes on behind its last post, also after the feed was fetched again in the background', async () => {
  vi.stubGlobal('fetch', (address: string) => {
    const page = Number(new URL(address).searchParams.get('next') ?? 1)
    const paging = page < 3 ? { next: String(page + 1) } : {}
    return Promise.resolve(Response.json({ id: '1', data: [{ message: `post ${page}` }], paging }))
  })
  const tab = { tab_id: '7', name: 'facebook', url: 'mill' } as Tab
  const nextPage = async (from: number) =>
    (await network.fetchNextPage?.(tab, from))?.map(({ message }) => message)
  await facebook.fetch(tab.url, tab.tab_id)
  expect(await nextPage(1)).toEqual(['post 2'])
  await facebook.fetch(tab.url, tab.tab_id)
  expect(await nextPage(2)).toEqual(['post 3'])
  expect(await nextPage(3)).toEqual([])
})

test('a patch makes the panel of a tab by its id alone', () => {
  state.json_Tab_buf = { tabs: [{ tab_id: '7', label: 'Mill', url: 'mill' } as Tab] }
  for (const feed of [facebook, twitter]) {
    expect(feed.describe('', 'Mill', 0, '7')).toMatchObject({ title: 'Mill', items: [expect.anything()] })
  }
})
