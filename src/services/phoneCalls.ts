import { leave } from '../core/leave.ts'

export const phoneCalls = {
  dial(number: string): void {
    leave.go(`tel:${number}`)
  },

  /** Starts a message to the number. */
  sms(number: string): void {
    leave.go(`sms:${number}`)
  },
}
