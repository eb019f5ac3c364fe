import type { TemplateResult } from 'lit-html'
import { scanOnTap, scanText } from '../loyalty/index.ts'
import { Button, Form, TextField, type Item } from '../screen/index.ts'
import { alerts } from '../ui/alerts.ts'
import { button } from '../ui/button.ts'

interface StaffFormOptions {
  /** What staff do: "Redeem", "Stamp". */
  action: string
  /** Stands above the field. */
  offer?: TemplateResult | undefined
  /** Answers an empty passcode. Without it the server does. */
  emptyMessage?: string | undefined
  /** Opens the phone's keyboard at once. */
  focus?: boolean
  /** Stays open behind the scanner, for another try. */
  staysForScan?: boolean
  /** Gets what was typed, or the text of a QR code. */
  onCode: (code: string, isScanned: boolean) => void
}

/** Lets staff confirm something on the customer's phone, by their passcode or a QR code that holds one. */
export function openStaffForm({ action, offer, emptyMessage, onCode, ...options }: StaffFormOptions): Form {
  const field = new TextField({
    name: 'passcode',
    label: 'Passcode',
    type: 'password',
    autocomplete: 'new-password',
  })
  const submit = () => {
    const code = field.getValue()
    form.hide()
    if (!code && emptyMessage) alerts.alert('Sorry', emptyMessage)
    else onCode(code, false)
  }
  const scan = () => {
    if (!options.staysForScan) form.hide()
    scanText((code) => {
      form.hide()
      onCode(code, true)
    })
  }
  const form = openBox(action, [
    ...(offer ? [{ xtype: 'component' as const, cls: 'voucher_offer', content: offer }] : []),
    field,
    button.createConfig({ text: action, handler: submit }),
    scanOnTap(new Button(button.createConfig({ text: `${action} with QR` })), scan),
  ])
  form.on('submit', submit).on('hide', () => field.blur())
  if (options.focus) field.focus()
  return form
}

/** Asks once more, where no passcode is needed. */
export function openConfirmation(action: string, onConfirm: () => void): void {
  const confirm = () => {
    form.hide()
    onConfirm()
  }
  const form = openBox(action, [button.createConfig({ text: action, handler: confirm })])
}

function openBox(label: string, items: Item[]): Form {
  const form = new Form({
    cls: 'vl-panel-floating single_input_form',
    label,
    floating: true,
    modal: true,
    destroyOnHide: true,
    width: 300,
    items,
  })
  return form.show('pop')
}
