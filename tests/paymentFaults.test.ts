import type { FrameLocator, Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { setStage, type Player, type PlayerOptions } from './harness.ts'
import { answerBoxes } from './pageScripts.ts'
import { logIn, moments, seed, Unlucky } from './unlucky.ts'

/**
 * Whatever answer is lost, refused or late on the way to a paid order: who pays pays once, and who has paid is not led to
 * pay again. `PLAYER_SEED` repeats a run, and `PLAYER_MOMENTS` makes it longer.
 */
const stage = setStage()

declare global {
  /** What a patch or the owner's HTML finds on the page. */
  var json_AddedItem: { note: string }[]
  var json_ProductAdded_forShopping: { SKU: string }[]
}
declare function addToCart(id: string, silent: boolean, line: object): void
declare function sendOrder(method: object): Promise<void>
declare function clearCartLocalStorage(): void
declare function initCart(): void
declare function onAddedToBasket(product: object): void
declare function onCheckout(): Promise<void>
declare function changetotab(type: false, name: string): void
declare function shop_basket_empty(): void
declare const plugins: { childBrowser: { close(): void; onLocationChange?(url: string): void } }
declare const vl: { payment: { PrepareCheckout: unknown } }

/** How the app is asked to take the money, and the requests whose answers that needs. */
const methods = {
  cash: { method: { ref: 'cash' }, paths: [] },
  PayPal: {
    method: { ref: 'paypal' },
    paths: [
      'paypal_request.php',
      'paypal_checkout.php',
      'paypal_complete.php',
      'checkActionPaypalSuccess.php',
    ],
  },
  'the gateway’s page': {
    method: { ref: 'gateway', subType: 'card' },
    paths: ['sendPurchase.php', 'payment/checkout.php', 'payment/complete.php', 'payment/close.php'],
  },
  'the phone’s card sheet': {
    method: { ref: 'gateway', subType: 'card' },
    paths: ['sendPurchase.php', 'BraintreeToken.php', 'BraintreeCheckout.php'],
  },
}
type MethodName = keyof typeof methods

const visible = (page: Page, role: 'button' | 'textbox', name: string) =>
  page.getByRole(role, { name, exact: true }).filter({ visible: true }).last()

/** What people buy: each has a mark of its own, which the services find in the order. */
interface Goods {
  /** The requests that bring the order to the business. */
  paths: readonly string[]
  choose(player: Player, mark: string): Promise<unknown>
  /** The app still offers to pay for it. */
  isChosen(player: Player, mark: string): Promise<boolean>
  order(player: Player, method: object): Promise<unknown>
  /** The customer has heard from the business that it is paid. */
  drop(player: Player): Promise<void>
}

const dishes: Goods = {
  paths: ['sendOrder.php'],
  choose: ({ page }, mark) => page.evaluate((note) => addToCart('5', true, { id: '5', note }), mark),
  isChosen: ({ page }, mark) =>
    page.evaluate((mark) => json_AddedItem.some(({ note }) => note === mark), mark),
  order: ({ page }, method) => page.evaluate((method) => void sendOrder(method), method),
  drop: ({ page }) =>
    page.evaluate(() => {
      clearCartLocalStorage()
      initCart()
    }),
}

const products: Goods = {
  paths: ['stock.php', 'add_action.php'],
  async choose(player, mark) {
    const towel = { SKU: mark, Title: 'Tea towel', Price: '12.50', Quantity: '1' }
    await player.page.evaluate((towel) => onAddedToBasket(towel), towel)
    // Its tab knows the card gateway.
    await player.page.evaluate(() => changetotab(false, 'shopBasket'))
  },
  isChosen: ({ page }, mark) =>
    page.evaluate((mark) => json_ProductAdded_forShopping.some(({ SKU }) => SKU === mark), mark),
  order: ({ page }, method) =>
    page.evaluate((method) => {
      // The customer has chosen the method, and no form is open.
      vl.payment.PrepareCheckout = class {
        init: () => void
        constructor({ successFn }: { successFn: (method: object) => void }) {
          this.init = () => successFn(method)
        }
      }
      void onCheckout()
    }, method),
  drop: ({ page }) => page.evaluate(() => shop_basket_empty()),
}

const places: Goods = {
  paths: ['getBooking.php'],
  async choose(player, mark) {
    const { page } = player
    await player.open('Events')
    await page.waitForTimeout(1000)
    // The first may be today, and have begun.
    const event = page.locator('.x-list-row:visible', { hasText: 'Supper by the Water' })
    await event.nth(1).tap()
    await visible(page, 'button', 'Request Booking').tap()
    await visible(page, 'textbox', 'Name*').fill(mark)
  },
  isChosen: ({ page }) => visible(page, 'textbox', 'Name*').isVisible(),
  order: ({ page }) => visible(page, 'button', 'Book').tap(),
  drop: (player) => player.back(),
}

const tabs = (gateway: object): PlayerOptions['tabs'] => {
  const payment_gateways = JSON.stringify([{ title: 'Harrow Pay', cards: ['visa'], ...gateway }])
  const tab_blob = {
    1: { name: 'name', type: 'input', title: 'Name', order: '10', req: true },
    2: { name: 'send', type: 'submitButton', title: 'Book', order: '20' },
  }
  return [
    { tab_id: '1', name: 'menu', label: 'Menu' },
    { tab_id: '2', name: 'cart', label: 'Order' },
    { tab_id: '3', name: 'account', label: 'Account', payment_gateways },
    { tab_id: '4', name: 'shopBasket', label: 'Basket', payment_gateways },
    { tab_id: '5', name: 'event', label: 'Events', tab_blob },
  ]
}

interface Shell {
  app: string
  options: PlayerOptions
  ways: [Goods, MethodName[]][]
}

/** Where people buy, in a browser and on a phone, what they buy there, and how they can pay for it. */
const shells: Shell[] = [
  {
    app: 'wrenfold-payment',
    options: { tabs: tabs({ id: '1', type: 'hosted' }) },
    ways: [
      [dishes, ['cash', 'PayPal', 'the gateway’s page']],
      [products, ['PayPal', 'the gateway’s page']],
      [places, ['PayPal']],
    ],
  },
  {
    app: 'wrenfold-payment-side',
    options: {
      phone: 'iOS',
      tabs: tabs({ id: 'sheet', type: 'sdk_braintree' }),
      before: () =>
        fakePhone!.add({
          childBrowser: {
            showWebPage(this: { page?: Window | null }, url: string) {
              this.page = open(url)
            },
            close(this: { page?: Window | null; onClose?(): void }) {
              this.page?.close()
              this.onClose?.()
            },
          },
          BraintreePlugin: {
            initialize: (_: string, ready: () => void) => ready(),
            payWithCreditCard: (_: object, done: (result: object) => void) =>
              done({ userCancelled: sessionStorage.getItem('sheet') === 'Cancel' }),
          },
        }),
    },
    ways: [
      [dishes, ['PayPal', 'the phone’s card sheet']],
      [products, ['PayPal', 'the phone’s card sheet']],
      [places, ['PayPal']],
    ],
  },
]

const faults = [{}, { status: 502 }, { lose: true }, { drop: true }, { hold: 2000 }]

/** What tells customers that all is done, on a page or in the app. */
const success = /successful|See you there|payment is complete|order is paid|We have your order/

const card = { 'Card number': '4111111111111111', 'Exp. month': '09', 'Exp. year': '2030', CVV: '123' }

/** How often the business has taken money for it, or will when it is handed over. */
async function taken(mark: string): Promise<number> {
  return (await stage.services.books())
    .filter((order) => JSON.stringify(order).includes(mark))
    .reduce((sum, { status, payments }) => sum + payments + (status === 0 ? 1 : 0), 0)
}

/** Somebody who pays, or changes their mind. */
class Customer {
  private readonly unlucky: Unlucky
  private readonly player: Player
  private readonly page: Page
  private readonly story: string[]
  private readonly hasPhone: boolean
  private knowsSuccess = false

  constructor(unlucky: Unlucky, story: string[], hasPhone: boolean) {
    this.hasPhone = hasPhone
    this.unlucky = unlucky
    this.player = unlucky.player
    this.page = unlucky.player.page
    this.story = story
  }

  static async enter({ app, options }: Shell, luck: number, story: string[]): Promise<Customer> {
    const about = { paypal_enabled: true, stock_api: `${stage.services.address}/services/stock.php` }
    const player = await stage.player(app, { about, ...options })
    const customer = new Customer(new Unlucky(app, player, story, luck), story, Boolean(options.phone))
    await customer.page.exposeFunction('onBoxText', (text: string) => customer.hear(text))
    await customer.page.addInitScript(answerBoxes)
    await customer.page.evaluate(answerBoxes)
    // The phone tells the app where its browser is.
    customer.page.context().on('page', (other) => {
      other.on('framenavigated', (frame) => {
        const report = (url: string) => plugins.childBrowser.onLocationChange?.(url)
        void customer.page.evaluate(report, frame.url()).catch(() => {})
        // Its text may not have come.
        if (frame.url().includes('complete.php')) customer.hear('payment is complete')
      })
    })
    await logIn(customer.unlucky)
    return customer
  }

  async buy(goods: Goods, names: readonly MethodName[], mark: string): Promise<void> {
    const { unlucky, player, story } = this
    const isChosen = () => goods.isChosen(player, mark)
    let isTaken = false
    await goods.choose(player, mark)
    // The cart is empty after a payment, and only then.
    const isOver = async () => isTaken || this.knowsSuccess || (goods === dishes && !(await isChosen()))
    await unlucky.insist(isOver, async () => {
      if (!(await isChosen())) await goods.choose(player, mark)
      // A late answer may have come in the meantime, and the new form is not needed.
      if (await isOver()) return goods === places ? goods.drop(player) : undefined
      isTaken = (await taken(mark)) > 0
      const name = unlucky.one(names)
      const path = unlucky.one([...goods.paths, ...methods[name].paths])
      const fault = unlucky.isSpared ? {} : unlucky.one(faults)
      const end = unlucky.isSpared ? 'Pay' : unlucky.one(['Pay', 'Pay', 'Cancel'] as const)
      story.push(`  ${name}, ${end}, ${path} ${JSON.stringify(fault)}, taken: ${isTaken}`)
      await stage.services.answer({ path, ...fault })
      // Whoever is asked whether to pay again rings the business first.
      await this.page.evaluate(
        ([answer, end]) => {
          globalThis.boxAnswer = answer
          sessionStorage.setItem('sheet', end)
        },
        [isTaken ? 'No' : 'Yes', end] as const,
      )
      // A card form that is still open takes the same card again, or is closed.
      const cancel = visible(this.page, 'button', 'Cancel')
      const isOpen = await visible(this.page, 'button', 'Pay now').isVisible()
      if (isOpen && unlucky.one([true, false])) await cancel.tap()
      else if (isOpen) story.push('    with the same form')
      if (!(await visible(this.page, 'button', 'Pay now').isVisible())) {
        await goods.order(player, methods[name].method)
      }
      // Some lock their phone right after the tap.
      const isLocked = this.hasPhone && !unlucky.isSpared && unlucky.one([true, false])
      if (isLocked) {
        story.push('    the phone sleeps')
        await player.sleep(60_000)
      }
      await this.follow(end)
      await stage.services.restore(path)
      if (isTaken && (await isChosen())) await goods.drop(player)
    })
    await expect.poll(isChosen).toBe(false)
    expect(await taken(mark)).toBe(1)
  }

  async leave(): Promise<void> {
    await this.page.context().close()
  }

  private hear(text: string): void {
    const line = `    ${text.replace(/\s+/g, ' ')}`
    // A box that is closing is read more than once.
    if (!this.story.slice(-3).includes(line)) this.story.push(line)
    if (success.test(text)) this.knowsSuccess = true
  }

  /** Goes wherever the payment leads, until nothing moves any more. */
  private async follow(end: string): Promise<void> {
    const { page } = this
    const payNow = visible(page, 'button', 'Pay now')
    let hasPaid = false
    for (let quiet = 0; quiet < 5; quiet++) {
      await page.waitForTimeout(100)
      const isBusy = () => document.querySelector('.x-mask-loading') !== null
      const other = page
        .context()
        .pages()
        .find((one) => one !== page)
      const frame = page.locator('iframe[title="Web page"]')
      if (page.url().includes('/webscr')) await this.payAtPaypal(end)
      else if (other) await this.payAbove(other, end)
      else if (await frame.isVisible()) await this.payAbove(frame.contentFrame(), end)
      else if (await page.evaluate(isBusy).catch(() => true)) quiet = -1
      else if (!hasPaid && (await payNow.isVisible())) {
        for (const [name, value] of Object.entries(card)) await page.getByLabel(name).last().fill(value)
        await payNow.tap()
        hasPaid = true
        quiet = -1
      }
    }
    const panel = page.getByText(success).filter({ visible: true })
    if (await panel.first().isVisible()) this.hear(await panel.first().innerText())
  }

  /** PayPal has taken the place of the app. */
  private async payAtPaypal(end: string): Promise<void> {
    const { page, player } = this
    await page.getByRole('link', { name: end }).tap()
    // The next page may not come.
    await page.waitForURL((url) => !url.pathname.endsWith('/webscr')).catch(() => {})
    // After a page that could not be loaded, people open the app again.
    if (!page.url().startsWith(stage.services.player)) {
      await page.waitForTimeout(1000)
      await player.start()
    }
    await player.ready()
  }

  /** A page of others lies over the app. */
  private async payAbove(place: Page | FrameLocator, end: string): Promise<void> {
    const { page, unlucky } = this
    const pages = () => page.context().pages()
    const frame = page.locator('iframe[title="Web page"]')
    const isGone = async () => pages().length === 1 && !(await frame.isVisible())
    const come = (text: Locator) => text.waitFor({ timeout: 4000 }).then(...yesOrNo)
    const link = place.getByRole('link', { name: end })
    const thanks = place.getByText('payment is complete')
    if (await come(link)) {
      await link.tap()
      if (end === 'Pay' && (await come(thanks))) this.hear('payment is complete')
      await page.waitForTimeout(500)
    }
    if (await isGone()) return
    if (unlucky.one([true, false, false])) {
      this.story.push('    the app is ended')
      for (const other of pages().slice(1)) await other.close()
      await unlucky.reload()
      return
    }
    if (pages().length > 1) await page.evaluate(() => plugins.childBrowser.close())
    const back = place.getByRole('link', { name: 'Back to the app' })
    if (await back.isVisible().catch(() => false)) await back.tap()
    const done = page.getByRole('button', { name: 'Done' })
    while (!(await isGone())) {
      if (await done.isVisible()) await done.tap({ timeout: 1000 }).catch(() => {})
      await page.waitForTimeout(100)
    }
  }
}

const yesOrNo = [() => true, () => false] as const

test(
  `nobody pays twice, whatever the line does (seed ${seed}, ${moments} moments)`,
  { retry: 0, timeout: moments * 30_000 + 60_000 },
  async () => {
    const story: string[] = []
    const ways = shells.flatMap((shell) => shell.ways.map((way) => [shell, ...way] as const))
    try {
      for (let moment = 1; moment <= moments / 4; moment++) {
        const [shell, goods, names] = ways[moment % ways.length]!
        const mark = `${moment}-paid.`
        story.push(`${mark} ${shell.app}`)
        const customer = await Customer.enter(shell, seed * 1000 + moment, story)
        await customer.buy(goods, names, mark)
        await customer.leave()
      }
    } catch (error) {
      throw new Error(story.join('\n'), { cause: error })
    }
  },
)
