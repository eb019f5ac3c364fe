import { beforeEach, expect, test, vi } from 'vitest'

/** The server's side of one phone's card. It counts whatever reaches it; a cut keeps requests from arriving. */
const server = { isReachable: true, points: 0, redeemed: [] as string[] }

const spend = ({ offer, points }: { offer: string; points: string }) => {
  server.points -= Number(points)
  server.redeemed.push(offer)
}

const takeTime = () => new Promise((resolve) => setTimeout(resolve, random(2000)))

async function answer(address: string): Promise<Response> {
  await takeTime()
  if (!server.isReachable) throw new TypeError('No connection')
  const query = Object.fromEntries(new URL(address).searchParams) as Record<string, string>
  for (const redemption of JSON.parse(query.offlineredeem ?? '[]') as Parameters<typeof spend>)
    spend(redemption)
  if (query.mode) spend(query as never)
  if (query.longitude) server.points += 10
  const user = { points: server.points, checkins: 0, qrscans: 0 }
  const reply = query.longitude ? user : query.mode ? {} : { user, offers: [], redeem_pass: '4321' }
  await takeTime()
  return new Response(JSON.stringify(reply))
}

/** The same numbers in each run. */
let seed = 7
function random(below: number): number {
  seed = (seed * 48271) % 2147483647
  return seed % below
}

/** Loads the player's code anew, as after a restart: what it had in memory is gone. */
async function startApp() {
  vi.clearAllTimers()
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
  vi.useFakeTimers()
  vi.stubGlobal('fetch', answer)
  vi.spyOn(console, 'warn').mockReturnValue()
})

test('through cuts and restarts every redemption is counted once, and the balances agree in the end', async () => {
  Object.assign(server, { points: 5000 })
  let app = await startApp()
  const granted: string[] = []
  const redeem = async (offer: string) => {
    const entered = { mode: 'redeem', offer, points: String(1 + random(20)), password: '4321' } as const
    if (await app.redeem(app.scheme, entered, '')) granted.push(offer)
  }
  const restart = async () => {
    // What is still on its way arrives first.
    await vi.advanceTimersByTimeAsync(4000)
    app = await startApp()
  }
  const actions: ((step: number) => unknown)[] = [
    () => (server.isReachable = !server.isReachable),
    (step) => redeem(`offer ${step}`),
    (step) => redeem(`offer ${step}`),
    () => app.scheme.update(),
    () => app.scheme.getEarning().checkIn({ lat: 1, lon: 2 }),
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
  await vi.advanceTimersByTimeAsync(180_000)

  expect(granted.length).toBeGreaterThan(50)
  expect(server.redeemed.toSorted()).toEqual(granted.toSorted())
  expect(app.scheme.getUserPoints().read().points).toBe(server.points)
}, 30_000)
