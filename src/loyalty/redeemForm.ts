import { state } from '../core/state.ts'
import { SegmentedButton } from '../screen/choiceFields.ts'
import { closeKeyboard } from '../screen/fields.ts'
import { Button, Form, TextField, type Item, type Panel } from '../screen/index.ts'
import { closePage, openPage } from '../shell/page.ts'
import { makeRoomForTyping } from '../shell/typing.ts'
import { button } from '../ui/button.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import { submitButton } from '../ui/submitButton.ts'
import { withoutMarks, type LoyaltyTotals } from './amounts.ts'
import { loyaltyStore, type LoyaltyOffer } from './loyaltyStore.ts'
import { redeem, type Redemption } from './redemption.ts'
import { scanOnTap, scanText } from './scanButton.ts'
import type { LoyaltyScheme } from './scheme.ts'

/** The offer to redeem, and its price. */
export interface OfferInfo extends LoyaltyTotals {
  staff: LoyaltyOffer
}

/** The staff's form, on the customer's phone: for an offer, or to redeem or award any number of points. */
export function openRedeemForm(scheme: LoyaltyScheme, offerInfo?: OfferInfo): Panel {
  const tab = scheme.getTab()
  const send = async (scannedCode?: string) => {
    const offerId = offerInfo?.staff.offer_id
    const entered = { mode: 'redeem', offer: '', offerId, ...form.getValues() } as Redemption
    // Of "1,000" the server would take a single point. All else goes as it was typed.
    entered.points = withoutMarks(entered.points)
    closeKeyboard()
    const isDone = await (scannedCode === undefined
      ? redeem(scheme, entered, 'Invalid password, please try again! [newline]')
      : redeem(scheme, { ...entered, password: scannedCode }, 'Invalid qr code, please try again!'))
    if (isDone) closePage(page)
    // Customers who get the phone back could award points to themselves.
    else if (!offerInfo) code.reset()
  }

  const form = new Form({ cls: 'loyalty_redeem_form' })
  const code = new TextField({
    name: 'password',
    label: 'Password',
    type: 'password',
    // Browsers would fill in the customer's own, or keep the one of the staff.
    autocomplete: 'new-password',
  })
  const submitter = submitButton({ text: 'Redeem', form, send })
  const scanner = new Button(button.createConfig({ text: 'Redeem with QR' }))
  scanOnTap(scanner, () => scanText((code) => void send(code)))
  const modeChosen = (mode: unknown) => {
    const word = mode === 'award' ? 'Award' : 'Redeem'
    submitter.setText(word)
    scanner.setText(`${word} with QR`)
  }
  const items: Item[] = [
    {
      xtype: 'component',
      cls: 'loyalty_staff_note',
      content: ownerHtml(loyaltyStore.message(tab.tab_id, 'admin')),
    },
    ...(offerInfo ? offerFields(offerInfo) : customFields(modeChosen)),
    code,
    submitter,
    scanner,
  ]
  for (const item of items) form.add(item)
  makeRoomForTyping(form)

  const title = offerInfo ? 'Redeem Points' : 'Redeem Or Award Points'
  const page = openPage({ tab, title, items: [form], onClose: closeKeyboard })
  state.global_loyalty_in_app = page
  return page
}

function offerFields({ staff, points }: OfferInfo): Item[] {
  return [
    new TextField({ name: 'offer', label: 'Offer', value: staff.name, readOnly: true }),
    new TextField({ name: 'points', label: 'Points', value: String(points), readOnly: true }),
  ]
}

function customFields(modeChosen: (mode: unknown) => void): Item[] {
  const options = [
    { value: 'redeem', text: 'Redeem' },
    { value: 'award', text: 'Award' },
  ]
  const mode = new SegmentedButton({ name: 'mode', options, value: 'redeem' })
  mode.on('change', (_field: unknown, value: unknown) => modeChosen(value))
  const points = new TextField({ name: 'points', label: 'Points', value: '0' })
  points.control.inputMode = 'numeric'
  // What is typed takes the place of the 0. Before it, 50 would become 500.
  points.control.addEventListener('click', () => {
    if (points.getValue() === '0') points.control.setSelectionRange(0, 1)
  })
  return [mode, points]
}
