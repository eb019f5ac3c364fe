import {
  correctedAddress,
  countries,
  findAddress,
  userAddresses,
  type PaymentAddress,
} from '../addresses/index.ts'
import { local } from '../core/local.ts'
import { state } from '../core/state.ts'
import type { FieldMap, FormValues, FormWidget } from '../forms/index.ts'
import { messageBox } from '../screen/messageBox.ts'
import { whileMasked } from '../ui/whileMasked.ts'
import { fieldMap, openStep, required, requiredRules } from './stepForms.ts'
import type { StepOptions } from './steps.ts'
import { getUserAddress, lookupTime, storedAddress, toPaymentAddress } from './userAddress.ts'

type Step = StepOptions<PaymentAddress>

/** In the order in which they are kept. */
const addressFields = [
  'name',
  'email',
  'phone',
  'address1',
  'address2',
  'city',
  'state',
  'country',
  'zip',
] as const

const rules = requiredRules({
  name: 'Name is required',
  email: 'Email is required',
  address1: 'Address is required',
  city: 'City is required',
  state: 'State is required',
  country: 'Country is required',
})

/** A step of the checkout that asks for an address, checks it with the address service and keeps it for the payment. */
abstract class AddressForm {
  protected readonly options: Step
  protected form: FormWidget | undefined

  constructor(options: Step = {}) {
    this.options = options
  }

  /** Where the address is kept. */
  protected abstract readonly storageKey: string
  protected abstract readonly title: string
  protected abstract fields(): FieldMap
  /** What the form starts with. */
  protected abstract preload(): object | Promise<object>

  async init(): Promise<void> {
    const data: FormValues = { ...(await this.preload()) }
    const submitFn = (values: FormValues) => this.save(values)
    this.form = openStep(
      this.title,
      { fields: this.fields(), data, submitValidation: rules, submitFn },
      this.options,
    )
  }

  /** The user is sure of what the address service doesn't know. */
  protected trustsUnknownAddress(): boolean {
    return false
  }

  private async save(values: FormValues): Promise<void> {
    const { form } = this
    if (!form?.isValid()) return
    const typed = values as PaymentAddress
    const { address1, city, state, country } = typed
    const address = [address1, city, state, country].join(', ')
    const { lookup } = await whileMasked(findAddress({ address }, { timeout: lookupTime }))
    if (form.hasLeft) return
    if (lookup?.getBestResult()) this.finish(correctedAddress(typed, lookup))
    else if (this.trustsUnknownAddress()) this.finish(typed)
    else {
      console.warn('The address could not be checked')
      this.askWhetherRight(typed)
    }
  }

  private askWhetherRight(typed: PaymentAddress): void {
    messageBox.show({
      title: 'Check your address',
      message:
        "We couldn't validate your address. If you're sure it's correct you can ignore this warning and continue.",
      buttons: [
        { text: 'Continue', itemId: 'continue' },
        { text: 'Cancel', itemId: 'cancel' },
      ],
      callback: (answer) => {
        if (answer === 'continue') this.finish(typed)
      },
    })
  }

  private finish(given: PaymentAddress): void {
    const address = Object.fromEntries(addressFields.map((name) => [name, given[name]])) as PaymentAddress
    local.keep(this.storageKey, JSON.stringify(address))
    this.options.successFn?.(address)
    // The next step lies above it by now.
    this.form?.page?.destroy()
  }
}

/** Asks where the order goes. */
class Address extends AddressForm {
  protected readonly storageKey = 'deliveryAddress'
  protected readonly title = 'Delivery address'

  protected fields(): FieldMap {
    return fieldMap([
      { type: 'header', title: 'Contact details' },
      ...contactFields,
      { type: 'header', title: 'Shipping address' },
      ...placeFields(),
    ])
  }

  protected async preload(): Promise<PaymentAddress> {
    const own = await getUserAddress()
    if (own) return own
    // An address of an earlier checkout counts only when that checkout went as far as the billing address.
    return (storedAddress('billingAddress') && storedAddress('deliveryAddress')) ?? businessCountry()
  }
}

/** Asks whom the payment is billed to: whoever gets the order, unless the user says otherwise. */
class BillingAddress extends AddressForm {
  protected readonly storageKey = 'billingAddress'
  protected readonly title = 'Billing address'
  private preloaded: PaymentAddress = {}

  override async init(): Promise<void> {
    await super.init()
    if (this.isTicked() && this.delivery()) this.disableFields(true)
  }

  protected fields(): FieldMap {
    return fieldMap([
      {
        type: 'check',
        name: tick,
        title: 'Use delivery address',
        listeners: {
          check: () => this.follow(true),
          uncheck: () => this.follow(false),
        },
      },
      { type: 'header', title: 'Billing details' },
      { type: 'header', title: '' },
      ...contactFields,
      { type: 'header', title: 'Billing address' },
      ...placeFields(),
    ])
  }

  protected preload(): object {
    const billing = storedAddress('billingAddress')
    const isOwn = billing && local.getItem('billingAddress') !== local.getItem('deliveryAddress')
    this.preloaded = isOwn ? billing : (this.delivery() ?? businessCountry())
    return { ...this.preloaded, [tick]: !isOwn }
  }

  protected override trustsUnknownAddress(): boolean {
    return this.isTicked()
  }

  private isTicked(): boolean {
    return Boolean(this.form?.getField(tick)?.value)
  }

  /** Who has only collected orders so far has none. */
  private delivery(): PaymentAddress | undefined {
    const primary = userAddresses.getPrimaryDeliveryAddress()
    return storedAddress('deliveryAddress') ?? (primary ? toPaymentAddress(primary) : undefined)
  }

  /** Without a delivery address the tick changes nothing: what has been typed stays. */
  private follow(isTicked: boolean): void {
    const delivery = this.delivery()
    if (!delivery) return
    this.fill(isTicked ? delivery : this.preloaded)
    this.disableFields(isTicked)
  }

  private fill(address: PaymentAddress): void {
    for (const name of addressFields) this.form?.getField(name)?.setValue(address[name] ?? '')
  }

  /** What the delivery address lacks can be filled in: many countries have no states. */
  private disableFields(isDisabled: boolean): void {
    for (const name of addressFields) {
      const field = this.form?.getField(name)
      field?.control?.setDisabled(isDisabled && Boolean(field.value))
    }
  }
}

/** Where patches replace the forms. */
export const addressForms = { Address, BillingAddress }

const tick = 'use-shipping'

const contactFields = [
  required({ type: 'input', name: 'name', title: 'Full name' }),
  { type: 'input', name: 'phone', title: 'Phone' },
  required({ type: 'input', name: 'email', title: 'Email' }),
]

function placeFields() {
  return [
    required({ type: 'input', name: 'address1', title: 'Address line 1' }),
    { type: 'input', name: 'address2', title: 'Address line 2' },
    required({ type: 'input', name: 'city', title: 'City' }),
    { type: 'input', name: 'zip', title: 'Zip/Postcode' },
    required({ type: 'input', name: 'state', title: 'State/Province' }),
    required({
      type: 'selectGroup',
      name: 'country',
      title: 'Country',
      child: countries.map(({ value, title }) => ({ type: 'select', name: value, title })),
    }),
    { type: 'submitButton', title: 'Continue' },
  ]
}

function businessCountry(): PaymentAddress {
  return { country: state.json_AboutInfo?.app_country_code }
}
