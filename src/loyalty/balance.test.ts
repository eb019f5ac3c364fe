import { beforeEach, expect, test, vi } from 'vitest'

/**
 * The server's side of one phone's card. It counts whatever reaches it; a cut keeps requests from arriving. The answer to a
 * redemption may get lost: then it hangs until the phone gives up.
 */
const server = { isReachable: true, losesAnswers: false, points: 0, redeemed: [] as string[] }

const spend = ({ offer, points }: { offer: string; points: string }) => {
  server.points -= Number(points)
  server.redeemed.push(offer)
}

const takeTime = () => new Promise((resolve) => setTimeout(resolve, random(2000)))

async function answer(address: string, { signal }: { signal: AbortSignal }): Promise<Response> {
  await takeTime()
  if (!server.isReachable) throw new TypeError('No connection')
  const query = Object.fromEntries(new URL(address).searchParams) as Record<string, string>
  for (const redemption of JSON.parse(query.offlineredeem ?? '[]') as Parameters<typeof spend>)
    spend(redemption)
  if (query.mode === 'award') server.points += Number(query.points)
  else if (query.mode) spend(query as never)
  if (query.longitude) server.points += 10
  if (query.mode && server.losesAnswers) {
    await new Promise((_, reject) => signal.addEventListener('abort', () => reject(new Error('aborted'))))
  }
  const user = { points: server.points, checkins: 0, qrscans: 0 }
  const { points } = query
  const reply = query.longitude ? user : query.mode ? { points } : { user, offers: [], redeem_pass: '4321' }
  await takeTime()
  return new Response(JSON.stringify(reply))
}

/** Redemptions arrive, but the answers do not. */
async function loseAnswer(address: string, options: { signal: AbortSignal }): Promise<Response> {
  const reply = await answer(address, options)
  if (/mode|offlineredeem/.test(address)) throw new TypeError('Cut')
  return reply
}

/** The same numbers in each run. */
let seed = 7
function random(below: number): number {
  seed = (seed * 48271) % 2147483647
  return seed % below
}

/** The work under the lock that all windows share. */
let locked: Promise<unknown>

/** Loads the player's code anew, as after a restart: what it had in memory is gone, and its locks are free. */
async function startApp() {
  vi.clearAllTimers()
  locked = Promise.resolve()
  return openWindow()
}

/** One more window: it has the store alone in common with the others. */
async function openWindow() {
  vi.resetModules()
  const [{ LoyaltyScheme }, { redeem }, { messages }, { sharing }] = await Promise.all([
    import('./scheme.ts'),
    import('./redemption.ts'),
    import('./messages.ts'),
    import('./sharing.ts'),
  ])
  vi.spyOn(messages, 'tell').mockReturnValue()
  vi.spyOn(sharing, 'offer').mockReturnValue()
  const tab = { tab_id: '7', tab_parent_id: '0', name: 'loyalty', label: 'Rewards' }
  return { scheme: new LoyaltyScheme('Rewards', true, { tab }), redeem }
}

beforeEach(() => {
  localStorage.clear()
  Object.assign(server, { isReachable: true, losesAnswers: false, points: 5000, redeemed: [] })
  vi.useFakeTimers()
  vi.stubGlobal('fetch', answer)
  const request = (_: string, work: () => unknown) => (locked = locked.then(work))
  vi.spyOn(navigator, 'locks', 'get').mockReturnValue({ request } as unknown as LockManager)
  vi.spyOn(console, 'warn').mockReturnValue()
})

test.each([
  ['cuts', ({ scheme }: Window) => scheme.getEarning().checkIn({ lat: 1, lon: 2 })],
  ['lost answers', () => void vi.stubGlobal('fetch', random(2) ? answer : loseAnswer)],
])(
  'through %s and restarts every redemption is counted once, and the balances agree in the end',
  async (_, also) => {
    let app = await startApp()
    const granted: string[] = []
    let isRedeeming = false
    const redeem = async (offer: string) => {
      // A mask covers the form meanwhile.
      if (isRedeeming) return
      isRedeeming = true
      const entered = { mode: 'redeem', offer, points: String(20 + random(20)), password: '4321' } as const
      if (await app.redeem(app.scheme, entered, '')) granted.push(offer)
      isRedeeming = false
    }
    const restart = async () => {
      // What is still on its way arrives first: a question, and what is handed in after it.
      await vi.advanceTimersByTimeAsync(8000)
      app = await startApp()
    }
    const actions: ((step: number) => unknown)[] = [
      () => (server.isReachable = !server.isReachable),
      (step) => redeem(`offer ${step}`),
      (step) => redeem(`offer ${step}`),
      () => app.scheme.update(),
      () => also(app),
      () => vi.advanceTimersByTimeAsync(30_000),
    ]
    void app.scheme.update()
    await vi.advanceTimersByTimeAsync(4000)
    for (let step = 0; step < 300; step++) {
      if (step % 50 === 49) await restart()
      else void actions[random(actions.length)]?.(step)
      await vi.advanceTimersByTimeAsync(random(3000))
    }
    server.isReachable = true
    vi.stubGlobal('fetch', answer)
    await vi.advanceTimersByTimeAsync(180_000)

    expect(granted.length).toBeGreaterThan(30)
    expect(server.redeemed.toSorted()).toEqual(granted.toSorted())
    expect(app.scheme.getUserPoints().read().points).toBe(server.points)
  },
  30_000,
)

test.each([
  ['nothing', 'arrives', () => {}],
  ['nothing', 'is cut off', () => {}],
  ['the reload of this window', 'arrives', ([own]: Window[]) => own?.scheme.update()],
  ['the reload of this window', 'is cut off', ([own]: Window[]) => own?.scheme.update()],
  ['that of another window', 'arrives', ([, other]: Window[]) => other?.scheme.update()],
  ['that of another window', 'is cut off', ([, other]: Window[]) => other?.scheme.update()],
])(
  'a redemption without an answer is counted once: %s comes meanwhile, and it %s',
  async (_, end, meanwhile) => {
    const windows = [await startApp(), await openWindow()]
    const [own] = windows as [Window]
    void own.scheme.update()
    await vi.advanceTimersByTimeAsync(4000)

    server.losesAnswers = true
    server.isReachable = end === 'arrives'
    const entered = { mode: 'redeem', offer: 'Tea', points: '50', password: '4321' } as const
    const isGranted = own.redeem(own.scheme, entered, '')
    await vi.advanceTimersByTimeAsync(4000)
    server.isReachable = true
    void meanwhile(windows)
    await vi.advanceTimersByTimeAsync(30_000)
    expect(await isGranted).toBe(true)
    expect(own.scheme.getUserPoints().read().points).toBe(4950)

    await vi.advanceTimersByTimeAsync(120_000)
    expect(server).toMatchObject({ points: 4950, redeemed: ['Tea'] })
    expect(own.scheme.getUserPoints().read().points).toBe(4950)
  },
)

test('what was earned while a redemption waits does not hide that it has arrived', async () => {
  const { scheme, redeem } = await startApp()
  void scheme.update()
  await vi.advanceTimersByTimeAsync(4000)
  server.isReachable = false
  const entered = { mode: 'redeem', offer: 'Tea', points: '50', password: '4321' } as const
  void redeem(scheme, entered, '')
  await vi.advanceTimersByTimeAsync(4000)
  server.points += 50
  server.isReachable = true
  vi.stubGlobal('fetch', loseAnswer)
  void scheme.update()
  await vi.advanceTimersByTimeAsync(10_000)
  vi.stubGlobal('fetch', answer)
  await vi.advanceTimersByTimeAsync(120_000)
  expect(server).toMatchObject({ points: 5000, redeemed: ['Tea'] })
  expect(scheme.getUserPoints().read().points).toBe(5000)
})

test.each([
  ['gets one', false],
  ['gets none either', true],
])(
  'an award behind a redemption without an answer is counted once, and so are both: it %s',
  async (_, isLost) => {
    const { scheme, redeem } = await startApp()
    void scheme.update()
    await vi.advanceTimersByTimeAsync(4000)
    const entered = { offer: '', password: '4321' }
    for (let points = 5050; points <= 5500; points += 50) {
      server.losesAnswers = true
      void redeem(scheme, { ...entered, mode: 'redeem', points: '50' }, '')
      await vi.advanceTimersByTimeAsync(36_000)
      server.losesAnswers = isLost
      const isAwarded = redeem(scheme, { ...entered, mode: 'award', points: '100' }, '')
      for (let second = 0; second < 120; second++) {
        // A reload may come at any moment.
        void scheme.update()
        await vi.advanceTimersByTimeAsync(1000)
      }
      expect(await isAwarded).toBe(true)
      expect([server.points, scheme.getUserPoints().read().points]).toEqual([points, points])
    }
  },
)

type Window = Awaited<ReturnType<typeof openWindow>>
