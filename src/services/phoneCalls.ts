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

/**
 * A number of the business as it is dialled: many write "+44 (0)20 7946 0000", but that nought is left out. In Italy and San
 * Marino it belongs to the number.
 */
export function dialled(number: string | number): string {
  // Content may hold it as a number.
  return String(number).replace(/^(\s*(?:\+|00)(?!\s*(?:39|378))[\d\s-]+)\(0\)/, '$1')
}
