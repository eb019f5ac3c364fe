import { expect, test, vi } from 'vitest'
import { deviceStore } from './deviceStore.ts'

test('in a full store, what can be fetched again leaves for what the user must keep', () => {
  const feeds = ['app_cafe_directory', 'app_cafe_news_7', 'app_cafe_facebook_posts', 'app_cafe_tweeter_posts']
  for (const key of [...feeds, 'app_cafe_prev_orders']) localStorage.setItem(key, 'long')
  const store = localStorage.setItem.bind(localStorage)
  vi.spyOn(localStorage, 'setItem').mockImplementation((key, text) => {
    if (feeds.some((feed) => localStorage.getItem(feed) !== null)) throw new DOMException('Full')
    store(key, text)
  })
  deviceStore.setItem('app_cafe_booking', 'form')
  expect(Object.keys(localStorage).sort()).toEqual(['app_cafe_booking', 'app_cafe_prev_orders'])
  // The open app goes on with them.
  expect(feeds.map((key) => deviceStore.getItem(key))).toEqual(['long', 'long', 'long', 'long'])
})
