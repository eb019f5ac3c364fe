import { state } from '../../core/state.ts'

/** The phone lies on a table of the business: its guests order, and staff confirm. */
export const internalMode = {
  storageFields: { tableNumber: 'internal_info_table_number', notes: 'internal_info_notes' },

  isInternalMode(): boolean {
    return String(state.json_AboutInfo?.takeaway_mode) === '1'
  },

  getPassword(): string {
    return String(state.json_AboutInfo?.password ?? '')
  },

  lockIfInternal(): void {},

  confirmOrder(): void {},
}
