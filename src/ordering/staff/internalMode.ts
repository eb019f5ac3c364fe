import { isForTables } from '../../core/areas/ordering.ts'
import { local } from '../../core/local.ts'
import { state } from '../../core/state.ts'
import { Form, TextField } from '../../screen/index.ts'
import { messageBox } from '../../screen/messageBox.ts'
import { closePage, openPage } from '../../shell/page.ts'
import { alerts } from '../../ui/alerts.ts'
import { button } from '../../ui/button.ts'
import { sending } from '../checkout/sending.ts'
import './staff.css'

const longestPassword = 180

/** The last order that was sent from here and still waits for the staff. */
let sentOrder: string | number | undefined

/** The phone lies on a table of the business: its guests order, and staff confirm. */
export const internalMode = {
  storageFields: { tableNumber: 'internal_info_table_number', notes: 'internal_info_notes' },

  isInternalMode(): boolean {
    return isForTables(state.json_AboutInfo)
  },

  getPassword(): string {
    return String(state.json_AboutInfo?.password ?? '')
  },

  lockIfInternal(): void {
    if (internalMode.isInternalMode()) internalMode.lock()
  },

  /** Keeps guests out until staff have entered their password, and goes on then. */
  lock(goOn = () => internalMode.showDetailsForm()): void {
    const unlock = (_answer: string, typed: string) => {
      if (typed && typed === internalMode.getPassword()) goOn()
      else alerts.alert('Wrong password', 'Please try again.', () => internalMode.lock(goOn))
    }
    messageBox.show({
      title: 'Application Locked',
      message: 'Please wait for staff member.',
      iconCls: 'staff_info_icon',
      input: { placeholder: 'Input your password', maxLength: longestPassword, password: true },
      buttons: [alerts.MessageBox.B_OK],
      callback: unlock,
    })
  },

  /** A guest checks out: the order goes to the business, and staff come to the table. */
  confirmOrder(): void {
    ask('Check Order', 'Are you sure that your order is correct?', async () => {
      sentOrder = (await sending.sendOrderInfo(3, false, false)) || undefined
      internalMode.lock(() => internalMode.validateOrder())
    })
  },

  validateOrder(): void {
    ask('Confirm Order', 'Is this a valid order?', async () => {
      if (sentOrder === undefined) return
      if (!(await sending.completeOrder(sentOrder, false, true))) {
        alerts.alertConnectionError(180, () => internalMode.validateOrder())
        return
      }
      sentOrder = undefined
      alerts.alert('Order Validated', '', () => internalMode.lock())
    })
  },

  /** What staff note about the table. It goes with each order from here, also without "Save". */
  showDetailsForm(): void {
    const { tableNumber, notes } = internalMode.storageFields
    const page = openPage({
      title: 'Customer Details',
      back: { xtype: 'spacer' },
      buttons: [button.createHeaderConfig({ text: 'Save', handler: () => closePage(page) })],
      bottomMargin: 0,
      items: [
        new Form({
          items: [
            storedField(tableNumber, { name: 'table_number', label: 'Table No.' }),
            storedField(notes, { name: 'notes', label: 'Notes', type: 'multiline' }),
          ],
        }),
      ],
    })
  },
}

function ask(title: string, message: string, onYes: () => Promise<void>): void {
  const answered = (answer: string) => void (answer === 'yes' && onYes())
  messageBox.confirm(title, message, answered, { iconCls: 'staff_question_icon' })
}

/** A field that keeps its text with each key. */
function storedField(key: string, config: ConstructorParameters<typeof TextField>[0]): TextField {
  const field = new TextField({ ...config, value: local.getItem(key) ?? '' })
  field.control.addEventListener('input', () => local.keep(key, field.getValue()))
  return field
}
