import { leave } from '../core/leave.ts'

export interface BrowserOpenOptions {
  url?: string
  mode?: '_overlay' | '_inline' | '_external' | '_replace' | 'none'
  /** Ask before an external page opens. */
  external_page_prompt?: boolean
}

export const browser = {
  open({ url = 'false', mode }: BrowserOpenOptions): void {
    if (url === 'false') return
    if (mode === '_replace') leave.go(url)
    else leave.open(url)
  },
}
