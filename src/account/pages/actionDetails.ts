import type { TemplateResult } from 'lit-html'
import { ownerHtml } from '../../ui/ownerHtml.ts'
import './actionDetails.css'

/** The details of an order, a booking or a form, which the server writes as HTML. */
export function actionDetails(text: string): TemplateResult {
  return ownerHtml(text)
}
