import { patience, request, textOf, type RequestOptions } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { openPage } from '../shell/page.ts'
import { actionDetails } from '../ui/actionDetails.ts'
import { alerts } from '../ui/alerts.ts'
import { waitingRequest } from '../ui/waitingRequest.ts'
import { administeredApp } from './ownerList.ts'

/** The words of the control, by which the server's page tells whether an action is complete. */
const words = { open: 'Tap here to set as complete', completed: 'Complete' }

const address = () => `${settings.serviceURL}getAction.php`

/** Opens the page that the server has for an action. `onToggle` is told when the owner sets it complete, or takes that back. */
export async function openAction(
  id: string | number,
  title: string,
  onToggle: (isCompleted: boolean) => void = () => {},
): Promise<void> {
  const reply = await waitingRequest(address(), about(id, 'fetching'), 'Loading action...')
  const text = textOf(reply)
  if (text === undefined) {
    alerts.alertConnectionError()
    return
  }
  const content = await actionDetails(text)
  if (!content) return
  const page = openPage({ title, cls: 'page', items: [{ content }] })
  // The last one: what customers have written stands before it.
  const control = [...page.el.querySelectorAll<HTMLElement>('.action_blob_complete')].at(-1)
  if (control) bringToLife(control, id, onToggle)
}

/** Shows each tap at once, and takes it back when the server could not be told. */
function bringToLife(
  control: HTMLElement,
  id: string | number,
  onToggle: (isCompleted: boolean) => void,
): void {
  const isShownCompleted = () => control.textContent?.trim() !== words.open
  const show = (isCompleted: boolean) => {
    control.textContent = isCompleted ? words.completed : words.open
    control.classList.toggle('is_complete', isCompleted)
    onToggle(isCompleted)
  }
  let known = isShownCompleted()
  let taps = 0
  const toggle = async () => {
    const tap = ++taps
    const isCompleted = !isShownCompleted()
    show(isCompleted)
    const reply = await request(address(), { ...about(id, isCompleted), timeout: patience })
    if (textOf(reply) !== undefined) known = isCompleted
    else if (tap === taps) show(known)
  }
  control.classList.toggle('is_complete', known)
  control.tabIndex = 0
  control.setAttribute('role', 'button')
  control.addEventListener('click', () => void toggle())
  control.addEventListener('keydown', (event) => {
    if (event.key !== 'Enter' && event.key !== ' ') return
    event.preventDefault()
    void toggle()
  })
}

function about(id: string | number, completed: 'fetching' | boolean): RequestOptions {
  return { form: { appcode: administeredApp(), action_id: id, completed } }
}
