import { tapGuard } from '../tapGuard.ts'

/** The second of two quick taps on a row would meet the page that the first has opened. */
export const isFirstTap = tapGuard(600)
