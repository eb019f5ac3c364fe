import { expect, test } from 'vitest'
import { setStage, type Player } from './harness.ts'

const stage = setStage()

/** What the owner's content finds on the page. */
interface Content {
  dataStore_addItem(store: string, item: string): void
  AF_valuePicker(title: string, pick: () => void, data: { dataStore_name: string }): void
  af_notify(options: { text: string; time: number }): void
}

test('a swipe by finger deletes an entry of a value picker', async () => {
  const player = await stage.player()
  const { page } = player
  // It comes after the start.
  await page.waitForFunction(() => 'AF_valuePicker' in globalThis)
  await page.evaluate(() => {
    const content = globalThis as unknown as Content
    for (const name of ['Ann', 'Ben', 'Cat']) content.dataStore_addItem('names', name)
    content.AF_valuePicker('Names', () => {}, { dataStore_name: 'names' })
  })
  const rows = page.locator('#AF_valuePicker_form .x-list-row')
  await player.swipe(rows.nth(1), 'left')
  await expect
    .poll(async () => (await rows.allInnerTexts()).map((text) => text.trim()))
    .toEqual(['Ann', 'Cat'])
})

test('wheels show what is chosen, also where large letters make rows of half pixels', async () => {
  const player = await stage.player('wrenfold-charts', { textSize: 106.25 })
  const { page } = player
  await player.open('Ask')
  await page.getByRole('button', { name: 'Select Date' }).tap()
  await page.getByLabel('End').tap()
  const inTheMiddle = (wheel: Element) => {
    const { x, y, width, height } = wheel.getBoundingClientRect()
    return document.elementFromPoint(x + width / 2, y + height / 2)?.ariaSelected
  }
  await expect.poll(() => page.getByRole('listbox', { name: 'year' }).evaluate(inTheMiddle)).toBe('true')
})

test('HTML from outside keeps its formatting and loses what can act', async () => {
  const cases: [html: string, clean?: string][] = [
    ['<p>Two <b>words</b><br>and a line</p>'],
    ['<table><tbody><tr><td colspan="2">1</td></tr></tbody></table>'],
    ['<span style="color: red;">red</span>'],
    ['a<script>boom()</script>b', 'ab'],
    ['<b onclick="boom()" data-x="1" class="x-mask">x</b>', '<b>x</b>'],
    ['<iframe src="about:blank">a</iframe><form><i>x</i></form>', '<i>x</i>'],
    [
      '<a href="https://a.test/">x</a>',
      '<a href="https://a.test/" target="_blank" rel="noopener noreferrer" data-outside="">x</a>',
    ],
    [
      '<a href=" java\nscript:boom()">x</a>',
      '<a target="_blank" rel="noopener noreferrer" data-outside="">x</a>',
    ],
    ['<img src="data:text/html,boom" onerror="boom()">', '<img>'],
    ['<svg><a href="javascript:boom()">x</a></svg>y<math><mtext>z</mtext></math>', 'y'],
    ['<p style="position: fixed; top: 0; background-image: url(/t)">x</p>', '<p>x</p>'],
  ]
  const { page } = await stage.player()
  const shown = async (text: string) => {
    await page.evaluate((text) => (globalThis as unknown as Content).af_notify({ text, time: 60 }), text)
    return page.locator('.notification-box').evaluate((box) => box.innerHTML.replace(/<!--.*?-->/g, ''))
  }
  // The first one is there as plain text until the sanitiser has come.
  await expect.poll(() => shown('<i>Ready</i>')).toBe('<i>Ready</i>')
  for (const [html, clean = html] of cases) expect(await shown(html)).toBe(clean)
})

test('with keys alone, a dish comes before its button, and the focus returns from a question', async () => {
  const { page } = await stage.player('wrenfold-ordering')
  const focused = () =>
    page.evaluate(() => {
      const { activeElement: element } = document
      return element?.getAttribute('aria-label') ?? element?.textContent?.trim()
    })
  const press = async (key: string, until: RegExp) => {
    await expect
      .poll(async () => {
        await page.keyboard.press(key)
        return focused()
      })
      .toMatch(until)
  }
  await page.getByRole('tab', { name: 'Menu' }).press('Enter')
  await page.locator('.x-list-row:visible', { hasText: 'Breakfast' }).press('Enter')
  await press('Tab', /^(?!Add ).*£/)
  const dish = await focused()
  await page.keyboard.press('Tab')
  const add = await focused()
  expect(dish).toContain(add?.replace('Add ', ''))
  await page.evaluate("addToCart('3')")
  await page.getByRole('tab', { name: /^Order/ }).press('Enter')
  const tip = page.getByRole('button', { name: 'Add A Tip' })
  await tip.press('Enter')
  await page.getByRole('dialog').getByRole('spinbutton').fill('2')
  await page.keyboard.press('Enter')
  await expect.poll(focused).toContain('£2.00 Tip')
})

test('with keys alone, the focus goes along to another tab, stays on a choice, and returns to a form', async () => {
  const focused = ({ page }: Player) => page.evaluate(() => document.querySelector(':focus')?.textContent)
  const menu = await stage.player('wrenfold-ordering')
  await menu.open('Order')
  await menu.page.getByRole('button', { name: 'Open Menu' }).press('Enter')
  await expect.poll(() => focused(menu)).toContain('Breakfast')
  await menu.open('Menu', 'Lunch', 'Sandwiches')
  for (const name of ['Add Smoked trout', /^Your Bread/, /^Gluten-free/]) {
    await menu.page.getByRole('button', { name }).press('Enter')
  }
  await menu.page.getByText('Done ( +£0.70 )').waitFor()
  expect(await focused(menu)).toContain('Gluten-free')

  const form = await stage.player('wrenfold-forms')
  await form.page.getByRole('tab', { name: 'Book a Table' }).press('Enter')
  await form.page.getByRole('button', { name: 'Tap to add signature' }).press('Enter')
  await form.page.getByRole('dialog').waitFor()
  await form.page.keyboard.press('Escape')
  await expect.poll(() => focused(form)).toContain('Tap to add signature')
})
