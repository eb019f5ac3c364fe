import { html, type TemplateResult } from 'lit-html'
import { phone } from '../bridge/phone.ts'
import { calls } from '../core/calls.ts'
import { local } from '../core/local.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { inCents, prices, readAmount } from '../core/prices.ts'
import { state } from '../core/state.ts'
import { Button, Component, type Panel } from '../screen/index.ts'
import { closePage, openPage } from '../shell/page.ts'
import { button } from '../ui/button.ts'
import { localiseText } from '../ui/localiseText.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import { cardLogos, inRows } from './cardLogos.ts'
import './payment.css'
import { beginStep, type StepOptions } from './steps.ts'
import type { PaymentMethod } from './types.ts'

interface SelectMethodOptions extends StepOptions<PaymentMethod> {
  /** Only the cart's customers see what a method costs them. */
  callingModule?: 'cart' | 'basket' | undefined
  paymentMethods: readonly PaymentMethod[]
}

const text = localiseText.from('tab-cart-payment', { case: 'title' })

/** The first step of a checkout: a button for each way to pay. */
export class SelectMethod {
  selectedMethod: PaymentMethod | undefined
  private readonly options: SelectMethodOptions
  private panel: Panel | undefined

  constructor(options: SelectMethodOptions) {
    this.options = options
  }

  init(): void {
    const { paymentMethods, hideTabbar, cancelFn } = this.options
    const panel = openPage({
      id: 'select_payment_method_manel',
      title: text('title|payment method'),
      back: button.createHeaderConfig({ text: text('button|cancel'), handler: () => closePage(panel) }),
      items: [
        new Component({ cls: 'payment_heading', content: text('title|select a payment method') }),
        ...paymentMethods
          .filter(canBeOffered)
          .flatMap((method) => [
            new Button({ ...buttonOf(method), handler: () => this.select(method) }),
            new Component({ cls: 'fee_notice', content: this.transactionFeeNotice(method) }),
          ]),
      ],
      onClose: () => {
        if (!this.selectedMethod) cancelFn?.()
      },
    })
    beginStep(panel, hideTabbar)
    this.panel = panel
  }

  select(method: PaymentMethod): void {
    if (this.selectedMethod) return
    this.selectedMethod = method
    rememberMethod(method)
    this.options.successFn?.(method)
    // The next step lies above it by now.
    setTimeout(() => this.panel?.destroy())
  }

  /** What the method adds to the price of the cart, or nothing. */
  transactionFeeNotice({ fee }: PaymentMethod): string {
    const percent = readAmount(fee) ?? 0
    if (this.options.callingModule !== 'cart' || !percent) return ''
    const total = calls.getTotaltoPay?.(state.str_order_type) ?? 0
    return `${prices.formatPriceWithSymbol(inCents((percent * total) / 100))} service charge will be applied`
  }
}

/** Orders name the method that was chosen last. */
export function rememberMethod({ ref }: PaymentMethod): void {
  local.keep('current_cash_mode', ref)
  calls.setCart_payment_type?.(ref)
}

/** Some methods need the payment sheet, which only phone shells have. */
export function canBeUsed({ type }: PaymentMethod): boolean {
  return type !== 'sdk_braintree' || phone()?.plugins.BraintreePlugin !== undefined
}

/** The builder's preview offers no PayPal where there is a choice. */
export function canBeOffered(method: PaymentMethod): boolean {
  const isPaypal = method.subType === 'paypal' || method.ref === 'paypal'
  return canBeUsed(method) && !(isPaypal && platformInfo.isSimulator())
}

function buttonOf(method: PaymentMethod): { cls: string; html: TemplateResult; label: string } {
  const { ref, subType, title, cards = [] } = method
  const cls = `method_container button x-button-confirm ${subType ?? ref}_method_selector`
  if (subType === 'paypal' || ref === 'paypal') {
    return { cls, label: 'PayPal', html: html`<img src="images/payment/paypal-transparent.png" alt="" />` }
  }
  const shown = ref === 'paypal_card' ? ['visa', 'master', 'amex'] : subType === 'card' ? cards : []
  const rows = inRows(cardLogos(shown)).map(
    (row) => html`<span class="card_logos">${ownerHtml(row.join(''))}</span>`,
  )
  return { cls, label: title, html: html`<span>${title}</span>${rows}` }
}
