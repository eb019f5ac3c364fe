import { alerts } from './alerts.ts'

export const noRoom =
  'There is no room left on this device. Please delete what you no longer need and try again.'

/** Stores what the user has asked to keep. False when there is no room for it: the user has been told. */
export function storeOrTell(store: () => void): boolean {
  try {
    store()
    return true
  } catch (error) {
    console.warn('The device has no room left', error)
    alerts.alertSorry(noRoom)
    return false
  }
}
