import { beforeEach, expect, test, vi } from 'vitest'
import { local } from '../core/local.ts'
import { state } from '../core/state.ts'
import { feature } from './feature.ts'
import { FormatHelper } from './wording.ts'
import { loyaltyData } from './loyaltyData.ts'
import { LOYALTY_REPOSITORY } from './loyaltyStore.ts'

const tab = { tab_id: '370', name: 'loyalty' }
const reply = {
  offers: [
    { name: 'Coffee', points: '100', checkins: 0, qrscans: '0' },
    { name: 'Cake', points: '100', checkins: 1, qrscans: 0 },
  ],
  user: { points: 100, checkins: '0', qrscans: 0 },
  messages: { loyalty: 'Welcome' },
}

beforeEach(() => {
  localStorage.clear()
  state.jsonLoyaltyLoadStatus = { 370: { ...tab, isLoaded: false } }
})

test('sends what was redeemed offline, keeps the reply and says that it has come', async () => {
  const fetched = vi.fn((_: string) => Promise.resolve(new Response(JSON.stringify(reply))))
  vi.stubGlobal('fetch', fetched)
  // Older versions have stored the id as a number.
  const waiting = [{ points: 10, offer: 'Coffee' }]
  LOYALTY_REPOSITORY.SaveGlobal([{ loyalty_tab_id: 370, loyalty_tab_info: { offlineReedenPoints: waiting } }])
  const started = vi.fn()
  const ended = vi.fn()
  expect(feature.missing?.()).toBe('loading loyalty')
  await loyaltyData.getJsonLoyaltyData(tab, started, ended)
  const sent = new URL(fetched.mock.calls[0]?.[0] ?? '').searchParams
  expect([...sent.keys()]).toEqual(['appcode', 'tab', 'icon_hires', 'devicetoken', 'offlineredeem'])
  expect(sent.get('offlineredeem')).toBe(JSON.stringify(waiting))
  expect(started).toHaveBeenCalledBefore(ended)
  expect(feature.missing?.()).toBeUndefined()

  const offers = reply.offers.map((offer, at) => ({ ...offer, canBeReemed: at === 0 }))
  expect(ended).toHaveBeenCalledWith(offers, reply.user, reply.messages)
  expect(LOYALTY_REPOSITORY.GetAllGlobal()).toEqual([
    { loyalty_tab_id: 370, loyalty_tab_info: { ...reply, offers } },
  ])
  await loyaltyData.getJsonLoyaltyData(tab)
  expect(fetched.mock.lastCall?.[0]).not.toContain('offlineredeem')
})

test('a failed or unreadable reply keeps what waits, and holds nothing up', async () => {
  vi.spyOn(console, 'warn').mockReturnValue(undefined)
  const waiting = [{ points: 10, offer: '' }]
  LOYALTY_REPOSITORY.SaveLoyaltyTab('370', { offlineReedenPoints: waiting })
  for (const answer of [() => Promise.reject(new TypeError()), () => Promise.resolve(new Response('<br>'))]) {
    vi.stubGlobal('fetch', answer)
    state.jsonLoyaltyLoadStatus[370]!.isLoaded = false
    const ended = vi.fn()
    await loyaltyData.getJsonLoyaltyData(tab, undefined, ended)
    expect(ended).toHaveBeenCalledWith(null, null, null)
    expect(feature.missing?.()).toBeUndefined()
    expect(LOYALTY_REPOSITORY.LoadPointsForOflline('370')).toEqual(waiting)
  }
})

test('damaged data counts as none; an amount that is missing can not be paid', () => {
  for (const damaged of ['{', 'null', '7', '']) {
    local.setItem('loyalty', damaged)
    expect(LOYALTY_REPOSITORY.GetAllGlobal()).toEqual([])
    expect(local.getItem('loyalty')).toBe('[]')
  }
  expect(FormatHelper.GetMarkRemeed({ points: 1, checkins: 0 }, { points: 5, checkins: 5, qrscans: 5 })).toBe(
    false,
  )
})
