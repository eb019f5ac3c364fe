import { html, type TemplateResult } from 'lit-html'
import './actionDetails.css'

/** The details of an order, a booking or a form, which the server writes as HTML. */
export async function actionDetails(text: string): Promise<TemplateResult> {
  const { sanitise } = await import('./sanitise.ts')
  return html`${sanitise(text, ['class'])}`
}
