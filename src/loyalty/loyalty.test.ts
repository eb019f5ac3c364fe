import { beforeEach, expect, test, vi } from 'vitest'
import { local } from '../core/local.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { state } from '../core/state.ts'
import { openTestApp, page } from '../shell/testApp.fixture.ts'
import { loyaltyData } from './loyaltyData.ts'
import { loyaltyStore } from './loyaltyStore.ts'
import { loyaltyTab } from './loyaltyTab.ts'
import { messages } from './messages.ts'
import { openRedeemForm } from './redeemForm.ts'
import { redeem } from './redemption.ts'
import { LoyaltyScheme } from './scheme.ts'
import { feature } from './startData.ts'

const tab = { tab_id: '370', name: 'loyalty' }
const reply = {
  offers: [
    { name: 'Coffee', points: '100', checkins: 0, qrscans: '0' },
    { name: 'Cake', points: '100', checkins: 1, qrscans: 0 },
  ],
  user: { points: 100, checkins: '0', qrscans: 0 },
  messages: { loyalty: 'Welcome' },
}
const redemption = { points: 10, checkins: 0, qrscans: 0, offer: 'Coffee' }

beforeEach(() => {
  localStorage.clear()
  state.jsonLoyaltyLoadStatus = { 370: { ...tab, isLoaded: false } }
})

test('sends what was redeemed offline, keeps the reply and says that it has come', async () => {
  // One offer that is none takes no other with it.
  const sparse = { ...reply, offers: [null, ...reply.offers] }
  const fetched = vi.fn((_: string) => Promise.resolve(Response.json(sparse)))
  vi.stubGlobal('fetch', fetched)
  // Older versions have stored the id as a number.
  loyaltyStore.saveAll([{ loyalty_tab_id: 370, loyalty_tab_info: { offlineReedenPoints: [redemption] } }])
  const started = vi.fn()
  const ended = vi.fn()
  expect(feature.missing?.()).toBe('loading loyalty')
  await loyaltyData.load(tab, started, ended)
  const sent = new URL(fetched.mock.lastCall?.[0] ?? '').searchParams
  expect([...sent.keys()]).toEqual(['appcode', 'tab', 'icon_hires', 'devicetoken', 'offlineredeem'])
  expect(sent.get('offlineredeem')).toBe(JSON.stringify([redemption]))
  expect(started).toHaveBeenCalledBefore(ended)
  expect(feature.missing?.()).toBeUndefined()

  const offers = reply.offers.map((offer, at) => ({ ...offer, canBeReemed: at === 0 }))
  expect(ended).toHaveBeenCalledWith(offers, reply.user, reply.messages)
  expect(loyaltyStore.all()).toEqual([{ loyalty_tab_id: 370, loyalty_tab_info: { ...reply, offers } }])
  await loyaltyData.load(tab)
  expect(fetched.mock.lastCall?.[0]).not.toContain('offlineredeem')
})

test('a failed, refused or unreadable reply keeps what is there, and holds nothing up', async () => {
  vi.spyOn(console, 'warn').mockReturnValue(undefined)
  const before = { ...reply, offlineReedenPoints: [redemption] }
  loyaltyStore.saveTab('370', before)
  const texts = ['<br>', '5', '{"error":"Try later"}']
  const answers = texts.map((text) => () => Promise.resolve(new Response(text)))
  for (const answer of [() => Promise.reject(new TypeError()), ...answers]) {
    const fetched = vi.fn(answer)
    vi.stubGlobal('fetch', fetched)
    state.jsonLoyaltyLoadStatus[370]!.isLoaded = false
    const ended = vi.fn()
    await loyaltyData.load(tab, undefined, ended)
    expect(ended).toHaveBeenCalledWith(null, null, null)
    expect(feature.missing?.()).toBeUndefined()
    expect(loyaltyStore.tab('370')?.loyalty_tab_info).toEqual(before)
    // Nobody waits twice for a server that is silent.
    expect(fetched).toHaveBeenCalledOnce()
  }
})

test('redemptions that the server refuses hold up neither the tab nor staff', async () => {
  vi.spyOn(console, 'warn').mockReturnValue(undefined)
  loyaltyStore.saveTab('370', { ...reply, offlineReedenPoints: [redemption] })
  const answer = (address: string) => (address.includes('offlineredeem') ? { error: 'No such offer' } : reply)
  vi.stubGlobal('fetch', (address: string) => Promise.resolve(Response.json(answer(address))))
  await loyaltyData.load(tab)
  expect(loyaltyStore.waitingRedemptions('370')).toBeNull()
})

test('what is redeemed while a request is on its way waits behind the reply, and is not sent twice', async () => {
  const user = { ...reply.user, points: 90 }
  loyaltyStore.saveTab('370', { ...reply, user, offlineReedenPoints: [redemption] })
  const answers: (() => void)[] = []
  const fetched = vi.fn(
    (_: string) => new Promise((resolve) => answers.push(() => resolve(new Response(JSON.stringify(reply))))),
  )
  vi.stubGlobal('fetch', fetched)
  const first = loyaltyData.load(tab)
  const second = loyaltyData.load(tab)
  answers[0]?.()
  await vi.waitFor(() => expect(answers).toHaveLength(3))
  const carrying = fetched.mock.calls.map(([address]) => address.includes('offlineredeem'))
  expect(carrying).toEqual([false, false, true])
  const late = { ...redemption, points: '25' }
  loyaltyStore.keepRedemption('370', late)
  loyaltyStore.takeFromTotals('370', late)
  answers[2]?.()
  await first
  expect(loyaltyStore.waitingRedemptions('370')).toEqual([late])
  expect(loyaltyStore.totals('370').points).toBe(65)
  answers[1]?.()
  await second
})

test('an answer from before a redemption brings no points back', async () => {
  loyaltyStore.saveTab('370', structuredClone(reply))
  let answer = () => {}
  vi.stubGlobal('fetch', () => new Promise((resolve) => (answer = () => resolve(Response.json(reply)))))
  const ended = vi.fn()
  const loading = loyaltyData.load(tab, undefined, ended)
  loyaltyStore.takeFromTotals('370', { points: 70 })
  answer()
  await loading
  expect(ended.mock.lastCall?.[1]).toMatchObject({ points: 30 })
})

test.each([
  ['have not fallen', 160, [3, 5, 8]],
  ['have grown', 170, [3, 5, 8]],
  ['have fallen', 152, [8]],
  ['have fallen by less, because some were earned', 159, [8]],
])(
  'of redemptions whose answer was lost, those are handed in that the server has not counted: its points %s',
  async (_, points, left) => {
    const sent = { ...redemption, before: 160 }
    const offlineReedenPoints = [
      { ...sent, points: 3 },
      { ...sent, points: 5 },
      { ...redemption, points: 8, before: null },
    ]
    loyaltyStore.saveTab('370', { user: { points: 144 }, offlineReedenPoints })
    const fetched = vi.fn((_: string) => Promise.resolve(Response.json({ user: { points } })))
    vi.stubGlobal('fetch', fetched)
    await loyaltyData.load(tab)
    const text = new URL(fetched.mock.lastCall?.[0] ?? '').searchParams.get('offlineredeem') ?? '[]'
    expect(JSON.parse(text)).toEqual(left.map((points) => ({ ...redemption, points })))
    expect(loyaltyStore.waitingRedemptions('370')).toBeNull()
  },
)

test.each([
  ['none', 90, [10, '25'], 125, [10, '25']],
  ['the first', 90, [10, '25'], 115, ['25']],
  ['both', 90, [10, '25'], 90, []],
  ['both, though some were earned since', 90, [10, '25'], 95, []],
  ['none, as it costs check-ins', null, ['0'], null, ['0']],
])(
  'of redemptions that wait since an older version, the server has counted %s',
  async (_, left, waiting, points, sent) => {
    const redeemed = (amounts: unknown[]) => amounts.map((points) => ({ ...redemption, points }))
    loyaltyStore.saveTab('370', { user: { points: left }, offlineReedenPoints: redeemed(waiting) })
    const fetched = vi.fn((_: string) => Promise.resolve(Response.json({ user: { points } })))
    vi.stubGlobal('fetch', fetched)
    await loyaltyData.load(tab)
    const text = new URL(fetched.mock.lastCall?.[0] ?? '').searchParams.get('offlineredeem') ?? '[]'
    expect(JSON.parse(text)).toEqual(redeemed(sent))
  },
)

test('a redemption is taken from the stored totals when they cover it', () => {
  loyaltyStore.saveTab('370', { user: { points: '150', social_shares: 2 } })
  expect(loyaltyStore.takeFromTotals(370, { points: '100' })).toEqual({
    points: 50,
    checkins: 0,
    qrscans: 0,
    social_shares: 2,
  })
  const refusal = (amounts: object, tabId = '370') => {
    try {
      return loyaltyStore.takeFromTotals(tabId, amounts)
    } catch (error) {
      return (error as Error).message
    }
  }
  expect(refusal({ points: 51, checkins: 1 })).toBe("You don't have enough Points")
  expect(refusal({ checkins: 1 })).toBe("You don't have enough Check-Ins")
  expect(refusal({ points: 1 }, 'unknown')).toBe('You don`t have enough Points')
  expect(loyaltyStore.totals('370').points).toBe(50)
})

test('without a connection, a redemption that the phone can not store is not granted', async () => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockReturnValue(undefined)
  const told = vi.spyOn(messages, 'tell').mockReturnValue()
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError()))
  loyaltyStore.saveTab('370', { ...reply, redeem_pass: '4321' })
  const scheme = new LoyaltyScheme('Rewards', true, { tab: { ...tab, tab_parent_id: '0', label: 'Rewards' } })
  vi.spyOn(local, 'setItem').mockImplementation(() => {
    throw new Error('full')
  })
  const entered = { mode: 'redeem', offer: 'Coffee', points: '100', password: '4321' } as const
  expect(await redeem(scheme, entered, '')).toBe(false)
  expect(told).toHaveBeenCalledWith('Sorry', 'No data connection, please try again later [newline]')
  expect(loyaltyStore.waitingRedemptions('370')).toBeNull()
  expect(loyaltyStore.totals('370').points).toBe(100)
  vi.useRealTimers()
})

test.each([
  [140, true, 'Success'],
  [100, false, 'Sorry'],
])(
  'an award whose answer is lost counts when the server then has %i points',
  async (points, isDone, title) => {
    const told = vi.spyOn(messages, 'tell').mockReturnValue()
    told.mockClear()
    const user = { points: 100 }
    vi.stubGlobal('fetch', (address: string) => {
      if (!address.includes('mode=award')) return Promise.resolve(Response.json({ ...reply, user }))
      user.points = points
      return Promise.reject(new TypeError())
    })
    // The phone has not heard of the last ten yet.
    loyaltyStore.saveTab('370', { ...reply, user: { points: 90 }, redeem_pass: '4321' })
    vi.useFakeTimers()
    const scheme = new LoyaltyScheme('Rewards', true, {
      tab: { ...tab, tab_parent_id: '0', label: 'Rewards' },
    })
    const entered = { mode: 'award', offer: '', points: '40', password: '4321' } as const
    expect(await redeem(scheme, entered, '')).toBe(isDone)
    expect(told.mock.calls.map(([title]) => title)).toEqual([title])
    vi.useRealTimers()
  },
)

test.each([
  ['is redeemed, though a dearer one has its name', 2, 'Success'],
  ['has become dearer since it was opened is refused', 1, 'Sorry'],
  ['costs a check-in that is missing is refused without a word', 3, undefined],
])('an offer that %s', async (_, offerId, title) => {
  const told = vi.spyOn(messages, 'tell').mockReturnValue()
  told.mockClear()
  const offers = [100, 50, 50].map((points, at) => ({
    ...reply.offers[0],
    offer_id: at + 1,
    points,
    checkins: at === 2 ? 1 : 0,
  }))
  const info = { ...reply, offers, user: { ...reply.user, points: 70 }, redeem_pass: '4321' }
  vi.stubGlobal('fetch', () => Promise.resolve(Response.json(info)))
  loyaltyStore.saveTab('370', info)
  const scheme = new LoyaltyScheme('Rewards', true, { tab: { ...tab, tab_parent_id: '0', label: 'Rewards' } })
  const entered = { mode: 'redeem', offer: 'Coffee', offerId, points: '50', password: '4321' } as const
  await redeem(scheme, entered, '')
  expect(told.mock.calls.map(([title]) => title)).toEqual(title ? [title] : [])
})

test.each([
  ['1,000', '1000'],
  ['12 for tea', '12 for tea'],
])('points entered as %j go out as %j', async (points, sent) => {
  vi.spyOn(messages, 'tell').mockReturnValue()
  const info = { ...reply, user: { ...reply.user, points: 2000 }, redeem_pass: '4321' }
  const fetched = vi.fn((_: string) => Promise.resolve(Response.json(info)))
  vi.stubGlobal('fetch', fetched)
  await openTestApp([page('370', tab)])
  loyaltyStore.saveTab('370', info)
  const scheme = new LoyaltyScheme('Rewards', true, { tab: { ...tab, tab_parent_id: '0', label: 'Rewards' } })
  const { el } = openRedeemForm(scheme, { staff: { name: 'Coffee' }, points })
  el.querySelector<HTMLInputElement>('[name=password]')!.value = '4321'
  const buttons = [...el.querySelectorAll('button')]
  buttons.find(({ textContent }) => textContent?.trim() === 'Redeem')?.click()
  const entered = () => {
    const queries = fetched.mock.calls.map(([address]) => new URL(address).searchParams)
    return queries.find((query) => query.has('mode'))?.get('points')
  }
  await vi.waitFor(() => expect(entered()).toBe(sent))
})

test.each([
  ['nothing waits', []],
  ['an earlier redemption waits', [redemption]],
])('a scheme that the server has closed grants nothing, when %s', async (_, offlineReedenPoints) => {
  vi.spyOn(console, 'warn').mockReturnValue(undefined)
  vi.spyOn(messages, 'tell').mockReturnValue()
  vi.stubGlobal('fetch', () => Promise.resolve(Response.json({ error: 'This scheme has ended' })))
  loyaltyStore.saveTab('370', { ...reply, redeem_pass: '4321', offlineReedenPoints })
  const scheme = new LoyaltyScheme('Rewards', true, { tab: { ...tab, tab_parent_id: '0', label: 'Rewards' } })
  const entered = { mode: 'redeem', offer: 'Coffee', points: '100', password: '4321' } as const
  expect(await redeem(scheme, entered, '')).toBe(false)
  expect(loyaltyStore.totals('370').points).toBe(100)
})

test('an offer for check-ins is taken from them once, also when no answer comes', async () => {
  const told = vi.spyOn(messages, 'tell').mockReturnValue()
  const offers = [{ name: 'Tea', points: 0, checkins: 10, qrscans: 0 }]
  const user = { points: 5, checkins: 25, qrscans: 0 }
  const fetched = vi.fn((address: string) => {
    if (!address.includes('mode=redeem')) return Promise.resolve(Response.json({ offers, user }))
    user.checkins -= 10
    return Promise.reject(new TypeError())
  })
  vi.stubGlobal('fetch', fetched)
  loyaltyStore.saveTab('370', { offers, user: { ...user }, redeem_pass: '4321' })
  const scheme = new LoyaltyScheme('Rewards', true, { tab: { ...tab, tab_parent_id: '0', label: 'Rewards' } })
  const entered = { mode: 'redeem', offer: 'Tea', points: '0', password: '4321' } as const
  expect(await redeem(scheme, entered, '')).toBe(true)
  expect(told).toHaveBeenCalledWith('Success', expect.stringContaining('10 Check-Ins'))
  expect(loyaltyStore.totals('370').checkins).toBe(15)
  await scheme.update()
  expect(loyaltyStore.waitingRedemptions('370')).toBeNull()
  expect(fetched.mock.calls.filter(([address]) => address.includes('offlineredeem'))).toEqual([])
})

test('staff award points to somebody whose totals lack them', async () => {
  const told = vi.spyOn(messages, 'tell').mockReturnValue()
  told.mockClear()
  const info = { ...reply, user: { points: null }, redeem_pass: '4321' }
  const answer = (address: string) => Response.json(address.includes('mode=award') ? { points: 40 } : info)
  vi.stubGlobal('fetch', (address: string) => Promise.resolve(answer(address)))
  loyaltyStore.saveTab('370', info)
  const scheme = new LoyaltyScheme('Rewards', true, { tab: { ...tab, tab_parent_id: '0', label: 'Rewards' } })
  const entered = { mode: 'award', offer: '', points: '40', password: '4321' } as const
  expect(await redeem(scheme, entered, '')).toBe(true)
  expect(told).toHaveBeenCalledWith('Success', expect.stringContaining('+40 Points'))
})

test('a tab offers check-ins and scans until its data say otherwise', () => {
  const offered = () => [loyaltyStore.canCheckIn('370'), loyaltyStore.canScan('370')]
  expect(offered()).toEqual([true, true])
  loyaltyStore.saveTab('370', { usesCheckin: 1, usesQR: '1' })
  expect(offered()).toEqual([false, true])
  // On the home screen of such an iPhone no picture can be taken.
  vi.spyOn(platformInfo, 'isWebappInstalled').mockReturnValue(true)
  vi.spyOn(platformInfo, 'isDeviceOs').mockReturnValue(true)
  const version = vi.spyOn(platformInfo, 'getDeviceOsVersion').mockReturnValue('11.2.6')
  expect(offered()).toEqual([false, false])
  version.mockReturnValue('11.3')
  expect(offered()).toEqual([false, true])
  vi.restoreAllMocks()
})

test('a tab without offers, too, shows only the ways to earn that its data name', async () => {
  vi.stubGlobal('fetch', () =>
    Promise.resolve(Response.json({ user: reply.user, usesCheckin: '0', usesQR: '1' })),
  )
  const card = loyaltyTab.open('Rewards', '370', true, {
    tab: { ...tab, tab_parent_id: '0', label: 'Rewards' },
  })
  const ways = () =>
    [...card.el.querySelectorAll('.loyalty_way:not(.x-hidden-display)')].map((way) => way.textContent?.trim())
  expect(ways()).toEqual(['Check In', 'Scan QR'])
  // The owner has taken the last one away.
  const { offers } = loyaltyTab.schemes.at(-1)!.val
  offers.load(reply.offers)
  await vi.waitFor(() => expect(ways()).toEqual(['Scan QR']))
  expect(offers.getCount()).toBe(0)
})

test('of two tabs with one label, each shows its own points', () => {
  const tabs = [1, 2].map((at) => ({ ...tab, tab_id: `37${at}`, tab_parent_id: '0', label: 'Rewards' }))
  state.json_TabInfo = { tabs }
  const points = tabs.map((one) => {
    loyaltyStore.saveTab(one.tab_id, { user: { points: one.tab_id } })
    const card = loyaltyTab.open('Rewards', one.tab_id, true, { tab: one })
    return card.el.querySelector('.points_total')?.textContent
  })
  expect(points).toEqual(['371', '372'])
})

test('damaged data counts as none', () => {
  for (const damaged of ['{', 'null', '7', '']) {
    local.setItem('loyalty', damaged)
    expect(loyaltyStore.all()).toEqual([])
    expect(local.getItem('loyalty')).toBe('[]')
  }
})
