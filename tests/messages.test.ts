import { expect, test } from 'vitest'
import { agents, setStage, type Player } from './harness.ts'

const stage = setStage()

/** What the owner's player has stored: whose app it is for. */
const owner = { stored: { 'app_wrenfold-owner_admin_appcode': 'wrenfold-messages' } }

const button = ({ page }: Player, name: string) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true })
const shows = ({ page }: Player, text: string) =>
  page.getByText(text, { exact: true }).filter({ visible: true }).last().waitFor()
const bubbles = ({ page }: Player) => page.locator('.message_bubble:visible').allInnerTexts()

const field = ({ page }: Player) => page.getByPlaceholder('Send a message...').filter({ visible: true })

async function write(player: Player, text: string): Promise<void> {
  await field(player).fill(text)
  await button(player, 'Send').tap()
}

async function openCustomer(player: Player, name: string): Promise<void> {
  await player.page.locator('.x-list-row:visible', { hasText: name }).first().tap()
  await expect.poll(() => player.title()).toBe(name)
}

test('a customer and the owner write to each other through cuts, and each message arrives once', async () => {
  const ann = await stage.player('wrenfold-messages')
  await ann.open('Ask Us')
  await ann.page.evaluate(() => {
    const { vl } = globalThis as unknown as { vl: { login: { userSession: { getUserId: () => number } } } }
    vl.login.userSession.getUserId = () => 41
  })
  const cafe = await stage.player('wrenfold-owner', owner)
  await cafe.open('Customers')
  await openCustomer(cafe, 'Ann Lee')

  await write(ann, 'Are you open?')
  await shows(ann, 'Are you open?')
  await shows(cafe, 'Are you open?')

  await stage.services.answer({ path: 'getMessage.php', drop: true })
  await write(cafe, 'Until four')
  await button(cafe, 'OK').tap()
  expect(await bubbles(cafe)).toEqual(['Are you open?'])
  await stage.services.restore('getMessage.php')
  await button(cafe, 'Send').tap()
  await shows(cafe, 'Until four')

  // The customer's screen asks rarely now; a message of their own brings both.
  await write(ann, 'Lovely')
  await shows(ann, 'Lovely')
  await shows(cafe, 'Lovely')
  const talk = ['Are you open?', 'Until four', 'Lovely']
  expect(await bubbles(ann)).toEqual(talk)
  expect(await bubbles(cafe)).toEqual(talk)
  const pushed = await stage.services.requests('pushAPI.php')
  expect(pushed.at(-1)?.query).toMatchObject({ user_id: '41', message: 'Until four' })

  await button(ann, 'Edit').tap()
  await button(ann, 'Delete message').nth(1).tap()
  await button(ann, 'Done').tap()
  expect(await bubbles(ann)).toEqual(['Are you open?', 'Lovely'])
})

test('on an iPhone the first tap sends, though the tab bar comes back with it', async () => {
  const player = await stage.player('wrenfold-messages', { userAgent: agents.iOS })
  await player.open('Ask Us')
  await write(player, 'Are you open?')
  await shows(player, 'Are you open?')
  expect(await bubbles(player)).toEqual(['Are you open?'])
})

test('messages that an older version has left are not for whoever logs in next', async () => {
  const session = (userId: string) => ({ userId, userAccessToken: 'token' })
  const results = { message_id: '-1', message_body: 'Your results, Ann', message_type: 'adminMessage' }
  const player = await stage.player('wrenfold-messages', {
    stored: {
      'app_wrenfold-messages_userSession': JSON.stringify(session('41')),
      'app_wrenfold-messages_messages': JSON.stringify({ 3901: [results] }),
    },
  })
  const logIn = (userId: string) =>
    player.page.evaluate(`vl.login.userSession.setSession(${JSON.stringify(session(userId))})`)
  await logIn('43')
  await player.open('Ask Us')
  expect(await bubbles(player)).toEqual([])
  await logIn('41')
  await shows(player, 'Your results, Ann')
})

test('an answer that comes late stays with its customer, and so does what was not sent', async () => {
  const cafe = await stage.player('wrenfold-owner', { ...owner, phone: 'Android' })
  await cafe.open('Customers')
  const late = {
    message_id: '9',
    message_body: 'For Ann',
    message_type: 'userMessage',
    message_attachment: 'null',
  }
  await stage.services.answer({ path: 'getMessage.php', times: 1, delay: 1500, body: { messages: [late] } })
  await openCustomer(cafe, 'Ann Lee')
  await field(cafe).fill('The cake is')
  await cafe.back()
  await openCustomer(cafe, 'Bill Crane')
  await cafe.page.waitForTimeout(1500)
  expect(await bubbles(cafe)).toEqual([])
  expect(await field(cafe).inputValue()).toBe('')
  await cafe.phoneBack()
  await cafe.page.waitForTimeout(500)
  await openCustomer(cafe, 'Ann Lee')
  expect(await bubbles(cafe)).toEqual(['For Ann'])
  expect(await field(cafe).inputValue()).toBe('The cake is')

  // Its answer comes when the thread has been opened anew.
  await stage.services.answer({ path: 'getMessage.php', times: 1, delay: 1500, body: { messages: [] } })
  await button(cafe, 'Send').tap()
  await cafe.phoneBack()
  await cafe.page.waitForTimeout(500)
  await openCustomer(cafe, 'Ann Lee')
  expect(await field(cafe).inputValue()).toBe('The cake is')
  await expect.poll(() => field(cafe).inputValue()).toBe('')

  // Nor does a tap there send a second time what is still on its way.
  await field(cafe).fill('Ready')
  await stage.services.answer({ path: 'getMessage.php', sent: 'Ready', times: 1, delay: 3000 })
  await button(cafe, 'Send').tap()
  await cafe.phoneBack()
  await cafe.page.waitForTimeout(500)
  await openCustomer(cafe, 'Ann Lee')
  await button(cafe, 'Send').tap()
  await expect.poll(() => field(cafe).inputValue()).toBe('')
  const sent = async (text: string) => {
    const asked = await stage.services.requests('getMessage.php')
    return asked.filter(({ query }) => query.user_message === text)
  }
  expect(await sent('Ready')).toHaveLength(1)

  // Nor does the tap on a page that is left before that has arrived.
  await field(cafe).fill('Come in')
  await stage.services.answer({ path: 'getMessage.php', sent: 'Come in', times: 1, delay: 4000 })
  for (const customer of ['Ann Lee', 'Bill Crane']) {
    await button(cafe, 'Send').tap()
    await cafe.phoneBack()
    await cafe.page.waitForTimeout(500)
    await openCustomer(cafe, customer)
  }
  await cafe.page.waitForTimeout(5000)
  expect(await sent('Come in')).toHaveLength(1)
})

test('the message centre works as the first tab, and as a page for what the app itself has to say', async () => {
  const tab = { tab_parent_id: '0', tab_locked: '0', image: '/www/icons/heart.svg' }
  const tabs = [
    { ...tab, tab_id: '1', name: 'messageCentre', label: 'Ask Us' },
    { ...tab, tab_id: '2', name: 'about', label: 'Find Us' },
  ]
  await stage.services.answer({ path: 'getTabs.php', body: { tabs } })
  const player = await stage.player()
  await button(player, 'Edit').waitFor()
  await expect.poll(async () => (await stage.services.requests('getMessage.php')).length).toBe(1)
  await player.open('Find Us')
  await player.page.evaluate(() => {
    const { messageCentre_addMessage: add } = globalThis as unknown as {
      messageCentre_addMessage: (options: object) => void
    }
    add({ message: { message_body: 'Your code is <b>7</b>', message_type: 'adminMessage' }, showTab: true })
  })
  await expect.poll(() => player.title()).toBe('Ask Us')
  await shows(player, 'Your code is 7')
  await player.back()
  await player.open('Ask Us')
  await shows(player, 'Your code is 7')
})
