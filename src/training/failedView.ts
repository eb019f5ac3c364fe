import { html, type TemplateResult } from 'lit-html'
import { calls } from '../core/calls.ts'
import type { Tab } from '../core/types.ts'
import { stateView } from '../ui/stateView.ts'
import { isRefusal } from './service.ts'

/**
 * In place of what could not be had; nothing while there is no `answer` yet. `load` gives that to another try. If it is a
 * refusal, too, the password may have been changed on another phone: the tab asks for the login again.
 */
export function failedView(
  answer: object | undefined,
  tab: Tab | undefined,
  load: () => Promise<unknown>,
): TemplateResult {
  if (!answer) return html``
  const retry = async () => {
    if (isRefusal(await load()) && tab?.login_api) calls.openTabLogin?.(tab, tab.name)
  }
  return stateView('failed', { retry: () => void retry() })
}
