import { calls } from '../core/calls.ts'
import type { Panel } from '../screen/index.ts'

/** What every step of a checkout is opened with. */
export interface StepOptions<Answer> {
  /** The step takes the place of the tab bar, too. */
  hideTabbar?: boolean | undefined
  successFn?: ((answer: Answer) => void) | undefined
  cancelFn?: (() => void) | undefined
}

let stepsOverBar = 0

/** Takes the tab bar away for as long as a step is open. The next step opens before this one has gone. */
export function coverTabBar(page: Panel): void {
  stepsOverBar++
  calls.tabBarVisible?.(false)
  page.setBottomMargin(0)
  const uncover = () => {
    if (--stepsOverBar === 0) calls.tabBarVisible?.(true)
  }
  page.on('hide', uncover, { single: true })
}
