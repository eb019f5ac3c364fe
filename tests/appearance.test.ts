import { expect, it } from 'vitest'
import { setStage } from './harness.ts'

const stage = setStage()

const red = 'rgb(255, 0, 0)'
const green = 'rgb(0, 128, 0)'
const white = 'rgb(255, 255, 255)'

/** Elements that several rules want to colour, and what must come out. */
const cases: [markup: string, property: string, expected: string][] = [
  // A row under the finger stands out from the striped ones.
  ['<div class="oddevenlist"><p class="x-list-row"></p></div>', 'background-color', red],
  [
    '<div class="oddevenlist"><p class="x-list-row x-list-row-selected"></p></div>',
    'background-color',
    'rgba(0, 0, 0, 0)',
  ],
  // Buttons of title bars have their own colours, also under a finger: their text is chosen for them.
  ['<div class="x-toolbar"><p class="x-button button"></p></div>', 'background-image', red],
  ['<div class="x-toolbar header_bar"><p class="x-button button"></p></div>', 'background-image', green],
  [
    '<div class="x-toolbar header_bar"><p class="x-button button x-button-pressed"></p></div>',
    'background-image',
    green,
  ],
  [
    '<div class="x-toolbar header_bar"><p class="x-button button-burger x-button-pressed"></p></div>',
    'background-image',
    'none',
  ],
  [
    '<div class="x-toolbar header_bar"><p class="x-button header-button back-button-arrow x-button-pressed"></p></div>',
    'background-image',
    'none',
  ],
  ['<div class="x-toolbar"><p class="x-button button x-button-pressed"></p></div>', 'background-image', red],
  // The text of an inverse button has the colour that the others are painted in.
  [
    '<div class="x-toolbar"><p class="x-button button inverse x-button-pressed"></p></div>',
    'background-image',
    white,
  ],
  [
    '<div class="x-segmented-button"><p class="x-button x-button-pressed"></p></div>',
    'background-image',
    'none',
  ],
  ['<div class="x-messagebox"><p class="x-button x-button-pressed"></p></div>', 'background-image', 'none'],
  [
    '<div class="x-form"><p class="x-button button submitButton removeButton"></p></div>',
    'background-color',
    'rgb(153, 0, 0)',
  ],
  [
    '<div class="x-form"><p class="x-button button submitButton removeButton"></p></div>',
    'background-image',
    'none',
  ],
  // The checkout bar's text is chosen for the page's colour.
  [
    '<p class="x-toolbar x-toolbar-dark x-docked-bottom footer_bar checkout_control_bar"></p>',
    'background-image',
    'none',
  ],
  // What is typed there can be read on the colour of sections, and the owner's dates on that of the tab bar.
  ['<div class="search-toolbar"><p></p></div>', 'color', white],
  ['<p class="user_chart_bar"></p>', 'color', white],
  // A panel inside the account's pages takes the ink of its page, which may have a colour of its own.
  [
    '<div class="account_panel"><div class="x-panel-body" style="color: red"><p class="x-panel-body"></p></div></div>',
    'color',
    red,
  ],
]

it('lets the right colour win where rules meet', async () => {
  const { page } = await stage.player()
  const found = await page.evaluate((wanted) => {
    const app = globalThis as unknown as {
      json_AppearanceInfo: object
      show_oddeven: string
      addAppearanceStyle(): void
      addTabStyle(): void
    }
    Object.assign(app.json_AppearanceInfo, {
      style: 'flat',
      odd_row: '#ff0000',
      button_bg: '#ff0000',
      button_text: '#ffffff',
      header_button_bg: '#008000',
      header_button_style: 0,
      category_section: '#400000',
      tabbar: '#000000',
    })
    app.show_oddeven = 'true'
    app.addAppearanceStyle()
    app.addTabStyle()
    return wanted.map(([markup, property]) => {
      const place = document.createElement('div')
      place.innerHTML = markup
      document.body.append(place)
      return getComputedStyle(place.querySelector('p') as Element).getPropertyValue(property)
    })
  }, cases)
  cases.forEach(([markup, property, expected], position) => {
    expect(found[position], `${property} of ${markup}`).toContain(expected)
  })
})

it('keeps the side menu in its own colours when all rows of the app have one', async () => {
  const appearance = { show_oddeven: 'false', even_row: '#ffffff', even_text: '#000000' }
  const { page } = await stage.player('wrenfold-side', { appearance })
  await page.click('.button-burger')
  const row = page.locator('.side_menu_list .x-list-row').first()
  expect(await row.evaluate((element) => getComputedStyle(element).backgroundColor)).toBe('rgba(0, 0, 0, 0)')
})

it('tells screen readers the names of tabs whose labels are hidden', async () => {
  const appearance = { nav_labels: 0 }
  const bar = await stage.player({ appearance })
  await bar.page.getByRole('tab', { name: 'Find us' }).waitFor()
  const { page } = await stage.player('wrenfold-side', { appearance })
  await page.click('.button-burger')
  await page.getByRole('button', { name: 'Allergens' }).waitFor()
})

it('gives what has no rule of its own the colours of dark pages, from the first moment of a later start', async () => {
  const { page } = await stage.player('wrenfold-side')
  const dark = 'rgb(29, 46, 40)'
  const light = 'rgb(244, 239, 228)'
  await page.evaluate(() => {
    const field = '<label class="x-field"><span class="x-field-label">Name</span><input value="Ann"></label>'
    document.querySelector('.x-fullscreen.home_panel')!.insertAdjacentHTML('beforeend', field)
    document.body.insertAdjacentHTML('beforeend', '<div class="x-floating">Hello</div>')
  })
  const style = (selector: string, property: 'color' | 'backgroundColor') =>
    page.locator(selector).evaluate((element, name) => getComputedStyle(element)[name], property)
  expect(await style('.x-field > input', 'color')).toBe(light)
  expect(await style('body', 'backgroundColor')).toBe(dark)
  expect(await style('.x-floating', 'color')).toBe(light)
  expect(await style('.x-floating', 'backgroundColor')).toBe('rgb(36, 57, 50)')

  await stage.services.answer({ path: '*', delay: 3000 })
  await page.reload({ waitUntil: 'commit' })
  await expect.poll(() => style('#starting', 'backgroundColor')).toBe(dark)
})

it('fills the window also when that has grown, and scrolls a new page by keyboard', async () => {
  const player = await stage.player('wrenfold')
  const { page } = player
  await page.setViewportSize({ width: 375, height: 480 })
  await page.reload()
  await player.ready()
  await page.setViewportSize({ width: 375, height: 667 })
  await page.getByRole('tab', { name: 'More' }).tap()
  const { y, height } = (await page.getByRole('tabpanel', { name: 'More' }).boundingBox())!
  expect(Math.round(y + height)).toBeGreaterThanOrEqual(608)

  await player.open('Our story')
  await page.keyboard.press('PageDown')
  const scroller = page.locator('.x-fullscreen:not(.x-tabpanel) .x-scroller').last()
  await expect.poll(() => scroller.evaluate((element) => element.scrollTop)).toBeGreaterThan(100)
})

it('shows the icons of tabs that could not be had once the connection is back', async () => {
  const context = await stage.browser.newContext({ viewport: { width: 375, height: 667 }, hasTouch: true })
  await context.route('**/icons/**', (route) => route.abort())
  const { page, open } = await stage.player({ context }).then((player) => ({
    page: player.page,
    open: () => player.open('More'),
  }))
  await open()
  const icons = [page.locator('.x-tab-icon').first(), page.locator('.bridge_tab_item_img:visible').first()]
  const pictures = () => Promise.all(icons.map((icon) => icon.screenshot({ animations: 'disabled' })))
  const without = await pictures()
  await context.unroute('**/icons/**')
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await expect
    .poll(async () => (await pictures()).map((picture, index) => picture.equals(without[index]!)))
    .toEqual([false, false])
})
