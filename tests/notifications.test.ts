import { expect, test } from 'vitest'
import { setStage, type Player, type PlayerOptions } from './harness.ts'

const stage = setStage()

const tabs = [
  { tab_id: '1', name: 'index', label: 'Home' },
  { tab_id: '12', name: 'blobview', label: 'Offers', tab_blob: '<p>Half price today</p>' },
]

const push = {
  velm: {
    notification_details: {
      notification_message: 'Scones at half price',
      push_action_id: 77,
      actions: { openTab: { tab_id: 12 } },
    },
  },
}

/** What the player puts into the phone's plugins, to be told of messages. */
interface Listeners {
  onRegistration(event: object): void
  onNotification(event: object): void
  onError(reason: unknown): void
  onTrigger(notification: object): void
  onClick(notification: object): void
}

/** The parts of a phone that tell of messages. */
function addPlugins(): void {
  fakePhone!.add({
    push: {
      init(this: Listeners) {
        setTimeout(() => this.onRegistration({ registrationId: 'token-1' }))
      },
    },
    localNotifications: { cancelAll: null, schedule: null },
  })
}

function phoneWith(options: PlayerOptions = {}): Promise<Player> {
  return stage.player({ phone: 'iOS', tabs, before: addPlugins, ...options })
}

/** The phone tells the app of something, once that listens. */
async function tell(
  { page }: Player,
  plugin: string,
  listener: keyof Listeners,
  event: object,
): Promise<void> {
  await page.waitForFunction(
    ([plugin, listener, event]) => {
      const { plugins } = globalThis as unknown as { plugins: Record<string, Partial<Listeners>> }
      const isHeard = Boolean(plugins[plugin]?.[listener])
      plugins[plugin]?.[listener]?.(event)
      return isHeard
    },
    [plugin, listener, event] as const,
  )
}

const receive = (player: Player) =>
  tell(player, 'push', 'onNotification', { additionalData: { coldstart: false, extras: push } })

/** Reads the one message on show, and sees where it leads. */
async function readMessage({ page }: Player, text = 'Scones at half price'): Promise<void> {
  const box = page.getByRole('alertdialog')
  await box.getByText(text).waitFor()
  expect(await box.count()).toBe(1)
  await box.getByRole('button', { name: 'OK' }).tap()
  await box.waitFor({ state: 'detached' })
}

test('a message opens its tab while the app runs, and after it slept', async () => {
  const player = await phoneWith()
  const { page } = player
  await receive(player)
  await readMessage(player)
  await page.getByText('Half price today').waitFor()

  await player.open('Home')
  await page.evaluate(() => fakePhone!.fire('pause'))
  await receive(player)
  await page.evaluate(() => fakePhone!.fire('resume'))
  await readMessage(player)
  await page.getByText('Half price today').waitFor()
  expect(await page.evaluate(() => localStorage.getItem('app_wrenfold_deviceToken'))).toBe('token-1')
})

test.each(['tabbar', 'side'])(
  'a tap on a message starts the app, and leads to its tab (%s)',
  async (navigation) => {
    const player = await phoneWith({
      appearance: { navigation_type: navigation },
      before: `fakePhone.add({ push: { init() {
      const event = { additionalData: { coldstart: true, extras: ${JSON.stringify(push)} } }
      this.onNotification(event)
    } } })`,
    })
    await readMessage(player)
    await player.page.getByText('Half price today').waitFor()
  },
)

test('a message leads to its tab once the user has logged in to a locked app', async () => {
  const player = await phoneWith({ tabs: tabs.map((tab) => ({ ...tab, tab_locked: '1' })) })
  await receive(player)
  await readMessage(player)
  await player.logIn()
  await player.page.getByText('Half price today').waitFor()
  // The login leads to the first screen, and a moment later than to this one.
  await player.page.waitForTimeout(1000)
  expect(await player.page.getByText('Half price today').isVisible()).toBe(true)
})

test('the phone tells of a place, and the message about it leads to its tab', async () => {
  const { notification_details: details } = push.velm
  const velm = { notification_details: { ...details, notification_message: 'You are near' } }
  const circle = [{ lat: 53.96, lng: -1.08, circleRadius: 200 }]
  await stage.services.answer({
    path: 'getLocalNotifications.php',
    body: { notifications: [{ id: 5, message: 'Near', trigger: 'arriving', locations: { circle }, velm }] },
  })
  const player = await phoneWith()
  const { page } = player
  await player.phoneCalled('localNotifications.schedule')
  await tell(player, 'localNotifications', 'onTrigger', { id: 5 })
  await tell(player, 'localNotifications', 'onClick', { id: 5 })
  await readMessage(player, 'You are near')
  await page.getByText('Half price today').waitFor()
})

test('links of the app’s own scheme are read at the start, and on Android later', async () => {
  const player = await phoneWith({
    phone: 'Android',
    before: `vl_URLSchemeHandler_queue = ['player://alert.player.example?msg=First%20<b>']
      fakePhone.add({ events: { registerListener(name, listener) { globalThis.openLink = listener } } })`,
  })
  await readMessage(player, 'First <b>')
  await player.phoneCalled('events.registerListener')
  await player.page.evaluate(() => {
    const { openLink } = globalThis as unknown as { openLink: (event: object) => void }
    openLink({ data: { url: 'player://alert.player.example?title=Hello&msg=Second' } })
  })
  await readMessage(player, 'Second')
})

test('a user who refuses messages and the camera can go on', async () => {
  const player = await stage.player('wrenfold-loyalty', {
    phone: 'iOS',
    before: () =>
      fakePhone!.add({
        push: {
          init(this: Listeners) {
            this.onError('refused')
          },
        },
        scanner: { scan: (_done: unknown, fail: (reason: string) => void) => fail('refused') },
      }),
  })
  const { page } = player
  await player.open('Rewards')
  await page.getByRole('button', { name: 'Scan QR' }).filter({ visible: true }).tap()
  await readMessage(player, 'Scan failed, please try again')
  await player.open('Home')
})
