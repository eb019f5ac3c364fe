import { expect, test } from 'vitest'
import { setStage } from './harness.ts'

const stage = setStage()

test('a page is kept, found again without a connection, and let go', async () => {
  const player = await stage.player()
  const { page } = player
  await player.open('More', 'Our story')
  await page.getByRole('button', { name: 'Favourite', exact: true }).tap()
  await page.getByText('Added To favourites').waitFor()

  await player.offline()
  await page.reload()
  await player.ready()
  await page.getByText('Internet Connection Required').waitFor()
  await page.getByRole('button', { name: 'OK', exact: true }).tap()
  // The app comes back to the page.
  await page.locator('h1', { hasText: 'Our story' }).waitFor()
  await player.back()
  await player.open('Favourites', 'Our story')
  await page.getByRole('button', { name: 'Delete' }).tap()
  await page.getByText('No Favourites').waitFor()
})

test('what the owner writes stays inside its page', async () => {
  const cells = '<td>Monday</td>'.repeat(20)
  const tab_blob = `<style>body, .x-toolbar { opacity: 0.5 } @media all { body p { color: rgb(1, 2, 3) } }</style>
    <p>Hours</p><div style="width: 900px">Wide</div><table><tr>${cells}</tr></table><div><b>Never closed`
  const player = await stage.player({
    tabs: [
      { tab_id: '1', name: 'blobview', label: 'This week', tab_blob },
      { tab_id: '2', name: 'blobview', label: 'Allergens', tab_blob: 'Nuts' },
    ],
  })
  const { page } = player
  await player.open('This week')

  const style = (selector: string, name: string) =>
    page
      .locator(selector)
      .first()
      .evaluate((element, key) => getComputedStyle(element).getPropertyValue(key), name)
  expect(await style('.blob_panel p', 'color')).toBe('rgb(1, 2, 3)')
  expect(await Promise.all(['body', '.x-toolbar'].map((one) => style(one, 'opacity')))).toEqual(['1', '1'])
  const table = page.locator('.blob_panel table')
  const isReachable = await table.evaluate(({ parentElement: frame }) => {
    frame?.scrollTo(9999, 0)
    return Boolean(frame?.scrollLeft)
  })
  expect(isReachable).toBe(true)
  const isWidePartReachable = await page
    .locator('.blob_panel > .x-panel-body')
    .first()
    .evaluate((body) => {
      body.scrollTo(9999, 0)
      return body.scrollLeft > 0 && getComputedStyle(body).overflowX === 'auto'
    })
  expect(isWidePartReachable).toBe(true)
  await player.open('Allergens')
  await page.getByText('Nuts').waitFor()
})

test('loose text keeps off the edges, frames show the tab through, and the owner can turn scrolling off', async () => {
  const tab_blob = `Open <b>daily</b><div style="height: 3000px; background: tan">Menu</div><iframe></iframe><object></object>`
  const page = { name: 'blobview', tab_blob, bg: '#222233' }
  const player = await stage.player({
    tabs: [
      { ...page, tab_id: '1', label: 'Fixed', disable_scroll: '1' },
      { ...page, tab_id: '2', label: 'Free', disable_scroll: '0' },
      { ...page, tab_id: '3', label: 'Group', name: 'tier' },
    ],
  })
  const schemesOfFrames = () =>
    player.page
      .locator(':is(iframe, object):visible')
      .evaluateAll((all) => all.map((one) => getComputedStyle(one).colorScheme))
  for (const [label, expected] of [
    ['Fixed', 'hidden'],
    ['Free', 'auto'],
  ] as const) {
    await player.open(label)
    const body = player.page.locator('.blob_panel:visible > .x-panel-body')
    const left = (text: string) => body.getByText(text).evaluate((one) => one.getBoundingClientRect().left)
    expect([await left('Open'), await left('Menu')]).toEqual([20, 0])
    expect(await body.evaluate((one) => getComputedStyle(one).overflowY)).toBe(expected)
    // In the tab's own scheme, which is dark, the frame would have a white ground.
    expect(await schemesOfFrames()).toEqual(['light', 'light'])
  }
  await player.open('Group')
  expect(await schemesOfFrames()).toEqual(['light', 'light'])
})

test('one audio button plays at a time, and leaving the tab or starting the radio stops it', async () => {
  const tune = `data:audio/wav;base64,${silence().toString('base64')}`
  const button = (name: string) => `<button onclick="javascript:playAudioByURL('${tune}')">${name}</button>`
  const tab_blob = `${button('Jig')}${button('Reel')}<a href="javascript:changetotab(9)">Live</a>`
  const url = JSON.stringify([{ other_stream: `${stage.services.address}/services/radio/stream/mill` }])
  const player = await stage.player({
    tabs: [
      { tab_id: '1', name: 'blobview', label: 'Tunes', tab_blob },
      ...Array.from({ length: 6 }, (_, at) => ({ tab_id: `2${at}`, name: 'blobview' })),
      { tab_id: '9', name: 'streaming', label: 'Radio', url },
    ],
  })
  const { page } = player
  const names = () => page.locator('.blob_panel button').allTextContents()
  const isPaused = () =>
    page.evaluate(
      () => (globalThis as unknown as { g_audio_for_blob: HTMLAudioElement }).g_audio_for_blob.paused,
    )

  await player.open('Tunes')
  await page.getByRole('button', { name: 'Jig' }).tap()
  expect(await names()).toEqual(['Stop', 'Reel'])
  await page.getByRole('button', { name: 'Reel' }).tap()
  expect(await names()).toEqual(['Jig', 'Stop'])
  expect(await isPaused()).toBe(false)
  await player.open('Home')
  expect(await names()).toEqual(['Jig', 'Reel'])
  expect(await isPaused()).toBe(true)

  await player.open('Tunes')
  await page.getByRole('button', { name: 'Jig' }).tap()
  await page.getByRole('link', { name: 'Live' }).tap()
  await expect.poll(names).toEqual(['Jig', 'Reel'])
})

test('links to web pages open beside the player, however they are written, and others do what they did', async () => {
  const webLinks = [
    ['<a href="http://a.test/?a=1&amp;b=2">', 'http://a.test/?a=1&b=2'],
    ['<a HREF=" //a.test/" target="_blank">', 'https://a.test/'],
    ['<a href="www.a.test:81">', 'http://www.a.test:81'],
    ['<a href="a.test/menu.html">', 'http://a.test/menu.html'],
    ['<a href="кафе.рф">', 'http://кафе.рф'],
    ['<a title="1 > 0" href=https://a.test/ onclick="globalThis.counted = 1">', 'https://a.test/'],
  ]
  const otherLinks = [
    '<a href="tel:123">',
    '<a href="ann.lee@a.test?subject=Cake">',
    '<a href="01632 960142">',
    '<a href="tel:+44 (0)1632 960142">',
    '<a href="#prices">',
    '<a href="prices.html">',
    '<a href="javascript:changetotab(4)">',
    '<a href="http://a.test/" target="map">',
    '<a href="http://a.test/" onclick="return false">',
  ]
  const links = [...webLinks.map(([link]) => link), ...otherLinks].map((link) => `${link}<b>A</b></a>`)
  links.push(
    `<form action="https://pay.test/?u=1" method="post">
      <input type="hidden" name="id" value="7" /><button name="give" value="5"></button>
    </form>`,
  )
  const player = await stage.player({
    phone: 'iOS',
    tabs: [{ tab_id: '1', name: 'blobview', label: 'Links', tab_blob: '<iframe name="map"></iframe>' }],
  })
  await player.open('Links')
  const opened = await player.page.evaluate((links) => {
    const opened: string[] = []
    Object.assign(globalThis, { openChildBrowser: (url: string) => opened.push(url) })
    // What the player leaves to the browser would lead away from this test.
    addEventListener('click', (event) => event.preventDefault())
    const page = document.querySelector('.blob_panel > .x-panel-body')
    page?.insertAdjacentHTML('beforeend', links)
    for (const word of page?.querySelectorAll<HTMLElement>('a b') ?? []) word.click()
    page?.querySelector('form')?.requestSubmit(page.querySelector('form button'))
    return [
      ...opened,
      page?.querySelectorAll('[href^="mailto:ann"], [href^="tel:01632"], [href="tel:+44 1632 960142"]')
        .length,
    ]
  }, links.join(' '))
  expect(opened).toEqual([...webLinks.map(([, address]) => address), 'https://pay.test/?u=1&id=7&give=5', 3])
})

test('a page finds its own places, and the forms of other sites leave the player where it is', async () => {
  const text = `<style>.more:not(:target) { display: none }</style>
    <a href="#prices">Prices</a><p style="height: 2000px"></p><h2 id="prices">Tea £2</h2>`
  const form = '<form action="https://pay.test/" method="post"><button>Donate</button></form>'
  const tabs = ['One', 'Two'].map((label, at) => ({
    tab_id: String(at + 1),
    name: 'blobview',
    label,
    tab_blob: `${form}<a href="#more${at}">More words</a><p class="more" id="more${at}">Cake</p>${text}`,
  }))
  const player = await stage.player({ tabs })
  const { page, context } = player
  await context.route('https://pay.test/', (route) => route.fulfill({ body: 'Thank you' }))
  await player.open('Two')
  await page.getByRole('button', { name: 'Donate' }).tap()
  await expect.poll(() => context.pages().map((one) => one.url())).toContain('https://pay.test/')
  await page.getByRole('link', { name: 'More words' }).tap()
  await page.getByText('Cake').filter({ visible: true }).waitFor()
  await page.getByRole('link', { name: 'Prices' }).tap()
  const isInSight = (one: Element) => one.getBoundingClientRect().bottom < innerHeight
  await expect.poll(() => page.getByText('Tea £2').last().evaluate(isInSight)).toBe(true)
})

/** Ten seconds of it, as a WAV file. */
function silence() {
  const rate = 8000
  const file = Buffer.alloc(44 + rate * 10, 128)
  file.write('RIFF')
  file.writeUInt32LE(file.length - 8, 4)
  file.write('WAVEfmt ', 8)
  file.writeUInt32LE(16, 16)
  file.writeUInt16LE(1, 20)
  file.writeUInt16LE(1, 22)
  file.writeUInt32LE(rate, 24)
  file.writeUInt32LE(rate, 28)
  file.writeUInt16LE(1, 32)
  file.writeUInt16LE(8, 34)
  file.write('data', 36)
  file.writeUInt32LE(rate * 10, 40)
  return file
}
