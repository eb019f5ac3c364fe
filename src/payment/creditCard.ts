import type { FieldDefinition, FormValues, FormWidget } from '../forms/index.ts'
import type { CardDetails } from './braintree.ts'
import { cardLogos } from './cardLogos.ts'
import './payment.css'
import { fieldMap, openStep, required, requiredRules } from './stepForms.ts'
import type { StepOptions } from './steps.ts'

interface CreditCardOptions extends StepOptions<CardDetails> {
  /** The cards that are taken, such as "visa". */
  cards?: readonly string[] | undefined
}

const rules = requiredRules({
  cardNumber: 'Card number is required',
  expirationMonth: 'Expiration month is required',
  expirationYear: 'Expiration year is required',
  // "000" is a code like any other, and no empty field.
  'cvv.length': 'Cvv is required',
})

/** Asks for a card. It stays open until the payment is made, so that a refused card can be corrected. */
export class CreditCard {
  private readonly options: CreditCardOptions
  private form: FormWidget | undefined

  constructor(options: CreditCardOptions = {}) {
    this.options = options
  }

  init(): void {
    const fields = fieldMap([
      {
        type: 'header',
        title: `<span class="card_logos">${cardLogos(this.options.cards ?? []).join('')}</span>`,
      },
      digits('cardNumber', 'Card number', 16),
      digits('expirationMonth', 'Exp. month', 2, 'MM'),
      digits('expirationYear', 'Exp. year', 4, 'YYYY'),
      digits('cvv', 'CVV', 4),
      { type: 'submitButton', title: 'Pay now', cls: 'pay_now' },
    ])
    const submitFn = (values: FormValues) => this.save(values)
    this.form = openStep('Credit Card Details', { fields, submitValidation: rules, submitFn }, this.options)
    for (const { control } of this.form.fields) offerNumberPad(control?.control)
  }

  /** The payment is made. */
  destroy(): void {
    this.form?.page?.destroy()
  }

  private save(values: FormValues): void {
    if (!this.form?.isValid()) return
    const { cardNumber, expirationMonth, expirationYear, cvv } = values as Record<keyof CardDetails, string>
    this.options.successFn?.({ cardNumber, expirationMonth, expirationYear, cvv })
  }
}

/** Where patches replace the form. */
export const cardForms = { CreditCard }

function digits(name: string, title: string, maxLength: number, placeholder = ''): FieldDefinition {
  return required({ type: 'input', name, title, maxLength, default_value: placeholder })
}

/** Phones show a number pad, and a number keeps its leading zeros. */
function offerNumberPad(control: Element | undefined): void {
  if (!(control instanceof HTMLInputElement)) return
  control.type = 'tel'
  control.inputMode = 'numeric'
  control.pattern = '[0-9]*'
}
