import { html, type TemplateResult } from 'lit-html'
import './actionDetails.css'
import { fetchScreen } from './fetchScreen.ts'

/**
 * The details of an order, a booking or a form, which the server writes as HTML. Undefined when the code that makes them
 * harmless could not be had: the user has been told.
 */
export async function actionDetails(text: string): Promise<TemplateResult | undefined> {
  const code = await fetchScreen(import('./sanitise.ts'))
  // The server may write its control for "complete" as a button.
  return code && html`${code.sanitise(text, { elements: ['button', 'label'], attributes: ['class'] })}`
}
