import { calls } from '../core/calls.ts'
import type { Panel } from '../screen/index.ts'

/** What every step of a checkout is opened with. */
export interface StepOptions<Answer> {
  /** The step takes the place of the tab bar, too. */
  hideTabbar?: boolean | undefined
  successFn?: ((answer: Answer) => void) | undefined
  cancelFn?: (() => void) | undefined
}

/** The steps that are open. */
const open = new Set<Panel>()
let stepsOverBar = 0

/** Every step of a checkout says here that it is open. */
export function beginStep(page: Panel, hideTabbar = false): void {
  open.add(page)
  page.on('destroy', () => open.delete(page))
  if (hideTabbar) coverTabBar(page)
}

/** The customer has left: nobody else must pay, or see, what they were about to order. */
export function closeSteps(): void {
  for (const page of open) page.hide()
}

/** Takes the tab bar away for as long as a step is open. The next step opens before this one has gone. */
function coverTabBar(page: Panel): void {
  stepsOverBar++
  calls.tabBarVisible?.(false)
  page.setBottomMargin(0)
  const uncover = () => {
    if (--stepsOverBar === 0) calls.tabBarVisible?.(true)
  }
  page.on('hide', uncover, { single: true })
}
