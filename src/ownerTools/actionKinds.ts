import { localTime } from '../ui/localTime.ts'

/** What a customer has done, as the service tells it. */
export interface CustomerActionRecord {
  action_id: string | number
  /** "takeaway", "shoporder", "form" or another kind. */
  action_type?: string
  /** "booking" marks the form of an event. */
  action_subtype?: string
  user_fullname?: string | null
  user_username?: string | null
  /** "2026-03-05 14:30:00" */
  action_datetime?: string
  /** 1 when the owner has dealt with it. */
  action_completed?: string | number
}

/** What its row shows besides. */
export interface CustomerAction extends CustomerActionRecord {
  name: string
  date: string
  /** The class that gives the row its icon. */
  icon: string
  extra_info: string
}

const storedTime = 'YYYY-MM-DD HH:mm:ss'

const kinds = {
  takeaway: { icon: 'action_type_food_order', extra_info: 'Takeaway Order', title: 'Takeaway' },
  shoporder: { icon: 'action_type_shop_order', extra_info: 'Shop Order', title: 'Shop Order' },
  booking: { icon: 'action_type_booking', extra_info: 'Event Booking', title: 'Form' },
  form: { icon: 'action_type_form', extra_info: 'Form Submitted', title: 'Form' },
  other: { icon: 'action_type_form', extra_info: '', title: 'Shop Order' },
}

export const actionKinds = {
  /** What the page of an action is called. */
  titleOf: (action: CustomerActionRecord): string => kindOf(action).title,

  describe(action: CustomerActionRecord): CustomerAction {
    const { action_datetime: time, user_fullname: name, user_username: username } = action
    const date = localTime.applyLocalTimezone(time ? { date: time, format: storedTime } : {})
    const { icon, extra_info } = kindOf(action)
    return {
      ...action,
      icon,
      extra_info,
      // Of somebody without a first and a last name, the blank between them is left.
      name: titleCase(name).trim() || titleCase(username) || 'No Name',
      date: localTime.getTimeByCountry(date, 'DD/MM/YYYY'),
    }
  },

  isCompleted: ({ action_completed }: CustomerActionRecord): boolean => Number(action_completed) === 1,
}

/** Each word with a capital, and the rest of it small. */
export function titleCase(text: unknown): string {
  return String(text ?? '').replace(
    /[\p{L}\p{N}_]\S*/gu,
    (word) => word.charAt(0).toUpperCase() + word.slice(1).toLowerCase(),
  )
}

function kindOf({ action_type: type, action_subtype: subtype }: CustomerActionRecord) {
  if (type === 'form') return subtype === 'booking' ? kinds.booking : kinds.form
  return type === 'takeaway' || type === 'shoporder' ? kinds[type] : kinds.other
}
