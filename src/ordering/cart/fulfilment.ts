import { html } from 'lit-html'
import { local } from '../../core/local.ts'
import { prices } from '../../core/prices.ts'
import { state } from '../../core/state.ts'
import { debounce } from '../../core/tools/debounce.ts'
import { Component } from '../../screen/component.ts'
import { dispatch } from '../../shell/dispatch.ts'
import { alerts } from '../../ui/alerts.ts'
import { localiseText } from '../../ui/localiseText.ts'
import { ModalActionSheet } from '../../ui/modalActionSheet.ts'
import { toast } from '../../ui/toast.ts'
import { deliveryArea } from '../checkout/deliveryArea.ts'
import type { FulfilmentType } from '../types.ts'
import { cart } from './cart.ts'
import { pricing } from './pricing.ts'
import { shipping, ShippingCosts } from './shipping.ts'

type EnabledTypes = Record<FulfilmentType, boolean>

const bits: Record<FulfilmentType, number> = { collection: 1, delivery: 2, tableservice: 4 }
const names: Record<FulfilmentType, string> = {
  delivery: 'delivery',
  collection: 'collection',
  tableservice: 'table service',
}

const label = localiseText.from('tab-cart|label', { case: 'title' })
const button = localiseText.from('tab-takeaway|button', { case: 'title' })

/** How long a table number is good for, in ms. The next visit may be at another table, though the app has stayed open. */
const longestVisit = 4 * 3_600_000
let seatedSince: number | undefined
/** The location whose table it is: another window may have chosen another one since. */
let seatedAt: string | null = null

/** How an order reaches its customer: delivered, collected, or served at a table. */
export const fulfilment = {
  /** The first enabled one is the usual choice. */
  types(): FulfilmentType[] {
    return ['delivery', 'collection', 'tableservice']
  },

  enabledTypes(): EnabledTypes {
    const given = state.json_AboutInfo?.ordering_fulfilment_types
    if (!given) return fulfilment.enabledByTabs()
    const has = (type: FulfilmentType) => (Number(given) & bits[type]) !== 0
    return { collection: has('collection'), delivery: has('delivery'), tableservice: has('tableservice') }
  },

  /** By the settings of businesses that have never chosen their types. */
  enabledByTabs(): EnabledTypes {
    const { delivery_only, collection_only } = state.json_AboutInfo ?? {}
    const isOnly = { delivery: delivery_only === 'true', collection: collection_only === 'true' }
    const isLimited = isOnly.delivery || isOnly.collection
    return {
      collection: !isLimited || isOnly.collection,
      delivery: !isLimited || isOnly.delivery,
      tableservice: fulfilment.hasTableService(),
    }
  },

  hasTableService(): boolean {
    const tab = dispatch.findTab(state.json_TabInfo?.tabs, 'cart')
    return Boolean(Number(tab?.opt_tableservice))
  },

  options(): Record<string, unknown> | null {
    return (state.json_AboutInfo?.ordering_fulfilment_options as Record<string, unknown> | undefined) ?? null
  },

  isTableServiceAtOnce(): boolean {
    return Boolean(fulfilment.options()?.tableservice_is_asap_only)
  },

  hasLettersInTableNumber(): boolean {
    return Boolean(fulfilment.options()?.tableservice_is_table_number_alphanumeric)
  },

  select(type: FulfilmentType): void {
    local.keep('takeaway_selectedFulfilmentType', type)
    cart.fulfilment = type
  },

  /** The customer's choice while the business offers it, else the first that it does offer. */
  selected(): FulfilmentType | undefined {
    const enabled = fulfilment.enabledTypes()
    if (cart.fulfilment && enabled[cart.fulfilment]) return cart.fulfilment
    const usual = fulfilment.types().find((type) => enabled[type])
    if (usual) cart.fulfilment = usual
    return usual
  },

  nameOf(type: FulfilmentType): string {
    return label(names[type])
  },

  /** Has the order go the way that the customer has chosen, whatever became of the steps behind that choice. */
  applyToOrder(): void {
    cart.orderType = cart.fulfilment === 'delivery' ? 'Home Delivery' : 'Collection'
    cart.isForTable = cart.fulfilment === 'tableservice'
  },

  /** Asks how the customer wants the order, if there is a choice. */
  show_delivery_mode(): void {
    const enabled = fulfilment.enabledTypes()
    const types = (['tableservice', 'collection', 'delivery'] as const).filter((type) => enabled[type])
    const [only] = types
    if (only && types.length === 1) {
      fulfilment.selectDeliveryType({ ref: only })
      return
    }
    const note = enabled.collection || enabled.delivery ? costNote() : ''
    new ModalActionSheet({
      title: 'Choose Order Type',
      items: note ? [new Component({ cls: 'cart_type_note', content: html`${note}` })] : [],
      buttons: types.map((type) => ({ title: html`${button(names[type])}`, ref: type })),
      callback: ({ ref }) => fulfilment.selectDeliveryType({ ref }),
    })
  },

  /** Takes the answer to the question above, or to that of an address which nobody delivers to. */
  selectDeliveryType({ ref }: { ref?: unknown }, { deliveryUnable = false } = {}): void {
    if (ref === 'cancel') {
      if (deliveryUnable) cart.orderType = undefined
      return
    }
    fulfilment.select(ref as FulfilmentType)
    cart.isForTable = false
    if (!debounce.shouldPrevent('cart_fulfilment', { debounceMs: 1000 })) {
      fulfilment.selectDeliveryTypeOptions()
    }
    cart.changed()
  },

  /** What else has to be known for the chosen type. */
  selectDeliveryTypeOptions(): void {
    if (cart.fulfilment === 'delivery') {
      deliveryArea.askForAddress()
      return
    }
    fulfilment.applyToOrder()
    // The sheet with the types is still about to close.
    if (cart.isForTable) setTimeout(() => fulfilment.askForTableNumber())
  },

  askForTableNumber(): void {
    cart.tableNumber = null
    cart.changed()
    alerts.modalInput({
      label: label('table number'),
      xtype: fulfilment.hasLettersInTableNumber() ? 'textfield' : 'numberfield',
      callback: (form, field) => {
        const number = String(field.getValue() ?? '').trim()
        if (!number) {
          fulfilment.requireTableNumber()
          return
        }
        cart.tableNumber = number
        seatedSince = Date.now()
        seatedAt = local.getItem('takeaway_locationID')
        form.hide()
        cart.changed()
      },
    })
  },

  /** The table that the customer has named on this visit. */
  table(): string | null {
    if (seatedSince === undefined) return cart.tableNumber
    const isOver =
      Date.now() - seatedSince > longestVisit || seatedAt !== local.getItem('takeaway_locationID')
    return isOver ? null : cart.tableNumber
  },

  requireTableNumber(): void {
    toast.af_notify({ text: `${label('table number')} is required.` })
  },
}

/** What the choice between delivery and collection costs or saves. */
function costNote(): string {
  const value = pricing.itemsValue()
  const discount = pricing.collectionDiscount()
  if (discount > 0) return `(Collection Discount: ${prices.formatPriceWithSymbol(discount)})`
  if (!shipping.shippingCostApplies(value)) return ''
  return `(Delivery cost: ${prices.formatPriceWithSymbol(new ShippingCosts().cost_str)})`
}
