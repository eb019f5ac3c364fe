// @vitest-environment node
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { startServices } from './client.ts'
import type { SampleTab, Services } from './client.ts'

let services: Services

beforeAll(async () => {
  services = await startServices('public')
})
afterEach(() => services.reset())
afterAll(() => services.stop())

async function send(path: string, form?: Record<string, string>, headers?: Record<string, string>) {
  const body = form && { method: 'POST', body: new URLSearchParams(form) }
  const reply = await fetch(`${services.address}/${path}`, { ...body, headers: headers ?? {} })
  return (await reply.json()) as Record<string, unknown>
}

const login = (username: string, password: string) =>
  send('services/login/submitLogin.php', { appcode: 'wrenfold', username, password })

const areas = readdirSync(new URL('areas', import.meta.url)).filter((area) =>
  existsSync(new URL(`areas/${area}/tabs.json`, import.meta.url)),
)

test.each(['wrenfold', ...areas.map((area) => `wrenfold-${area}`)])(
  'every picture and icon that %s names can be loaded',
  async (app) => {
    const documents = await Promise.all([
      services.document(app, 'appearance'),
      services.document(app, 'about'),
      services.document(app, 'tabs'),
    ])
    const text = JSON.stringify(documents)
    const named = text.match(/http:[^"'\\ ]+\/cdn\/[^"'\\ ]+/g) ?? []
    const icons = [...text.matchAll(/"\/www\/(icons\/[^"]+)"/g)].map(
      ([, icon]) => `${services.address}/cdn/app/${icon}`,
    )
    const missing = []
    for (const address of new Set([...named, ...icons])) {
      if ((await fetch(address)).status !== 200) missing.push(address)
    }
    expect(icons).not.toEqual([])
    expect(missing).toEqual([])
    expect(text).not.toMatch(/\{\{|page:/)
  },
)

test('no two areas use the same tab id: one app can show them all', async () => {
  const lists = await Promise.all(areas.map((area) => services.document(`wrenfold-${area}`, 'tabs')))
  const cafe = JSON.parse(readFileSync(new URL('apps/wrenfold/tabs.json', import.meta.url), 'utf8')) as {
    tabs: SampleTab[]
  }
  const ids = [...lists.flatMap(({ tabs }) => tabs.filter(({ name }) => name !== 'index')), ...cafe.tabs].map(
    ({ tab_id }) => tab_id,
  )
  expect(ids.filter((id, position) => ids.indexOf(id) !== position)).toEqual([])
})

test('a test gives an app other documents, until the next one', async () => {
  await services.change('wrenfold-side', {
    tabs: [{ tab_id: '7', name: 'event', bg: '{{images}}/soup.svg' }],
    about: { app_locked: '1' },
  })
  const { tabs } = await services.document('wrenfold-side', 'tabs')
  expect(tabs).toMatchObject([{ name: 'index' }, { name: 'event', link: '#event', tab_parent_id: '0' }])
  expect((await fetch(String(tabs[1]?.['bg']))).status).toBe(200)
  expect(await services.document('wrenfold-side', 'about')).toMatchObject({
    app_locked: '1',
    business_name: 'Wrenfold Café',
  })
  await services.reset()
  expect((await services.document('wrenfold-side', 'tabs')).tabs.length).toBeGreaterThan(9)
})

test('a token admits its user until it expires, and the refresh token gives the next one', async () => {
  expect(await login('ann@wrenfold.example', 'wrong')).toEqual({ success: false, error: 'invalid_login' })

  const details = (session: Record<string, unknown>, user = session['userId']) => {
    const authorization = `VMFQAV:${session['userAccessToken']}:${user}:dev`
    return send('services/user/getUserAccountDetails.php', undefined, { authorization })
  }
  const session = await login('Ann@wrenfold.example', 'teacake')
  expect(await details(session)).toMatchObject({ accountDetails: { user_fullname: 'Ann Lee' } })
  expect(await details(session, 42)).toMatchObject({ error: 'invalid_auth' })

  await services.rules({ accessSeconds: 0 })
  const expired = await login('ann@wrenfold.example', 'teacake')
  expect(await details(expired)).toMatchObject({ success: false, error: 'invalid_auth' })

  await services.rules({ accessSeconds: 60 })
  const refresh = { userId: String(expired['userId']), userRefreshToken: String(expired['userRefreshToken']) }
  const next = await send('services/login/refreshAccessToken.php', refresh)
  expect(await details({ ...expired, ...next })).toMatchObject({ success: true })
})

test('somebody who registers can log in; the blocked user is reported as blocked', async () => {
  const form = { Name: 'Cleo', Email: 'cleo@wrenfold.example', Password: 'scone' }
  await send('services/sendForm.php?appcode=wrenfold&tab_id=900', form)
  expect(await login('cleo@wrenfold.example', 'scone')).toMatchObject({ success: true })
  expect(await send('api/user/user.php?user_id=42')).toMatchObject({ info: { isBlocked: true } })
})

test('the owner sees forms with records and rooms in them, without their pictures', async () => {
  const form = {
    name: 'Ann',
    'Dishes[0][item][dish]': 'Soup',
    photo: `data:image/png;base64,${'A'.repeat(2000)}`,
  }
  await send('services/sendForm.php?tab_id=2101', form)
  const actions = await send('services/userActions.php', { action: 'get_many_user_actions' })
  expect(actions[0]).toMatchObject({ action_blob: JSON.stringify({ note: 'Ann, Soup' }) })
})

test('usage events arrive as they were nested in the form', async () => {
  const event = {
    'data_array[0][category]': 'Tab',
    'data_array[1][category]': 'Menu',
    'data_array[1][data][a]': 'b',
  }
  await send('services/analytics/event.php', { appcode: 'wrenfold', ...event })
  expect(await services.events()).toEqual([
    { appcode: 'wrenfold', category: 'Tab' },
    { appcode: 'wrenfold', category: 'Menu', data: { a: 'b' } },
  ])
})

test('a test orders failures, broken text, delays and lost connections', async () => {
  const address = `${services.address}/services/getAbout.php?appcode=wrenfold`
  await services.answer({ path: 'getAbout.php', status: 500, times: 1 })
  expect((await fetch(address)).status).toBe(500)
  expect((await fetch(address)).status).toBe(200)

  await services.answer({ path: 'getAbout.php', body: 'oops', delay: 50 })
  const start = Date.now()
  expect(await (await fetch(address)).text()).toBe('oops')
  expect(Date.now() - start).toBeGreaterThanOrEqual(45)

  await services.answer({ path: '*', drop: true })
  await expect(fetch(address)).rejects.toThrow()
  await services.restore()
  expect((await fetch(address)).status).toBe(200)
  expect(await services.requests('getAbout.php')).toHaveLength(5)
})

test('other origins may ask with any header, and no path leads out of the served folders', async () => {
  const asked = await fetch(`${services.address}/services/getUserAddresses.php`, {
    method: 'OPTIONS',
    headers: { 'access-control-request-headers': 'authorization,cache-control' },
  })
  expect(asked.headers.get('access-control-allow-origin')).toBe('*')
  expect(asked.headers.get('access-control-allow-headers')).toBe('authorization,cache-control')

  for (const path of [
    `${services.player}/wrenfold/..%2fpackage.json`,
    `${services.address}/cdn/apps/wrenfold/images/..%2fabout.json`,
  ]) {
    expect((await fetch(path)).status).toBe(404)
  }
})
