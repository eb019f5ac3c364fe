import type { TemplateResult } from 'lit-html'
import './actionDetails.css'
import { ownerHtml } from './ownerHtml.ts'

/** The details of an order, a booking or a form, which the server writes as HTML. */
export function actionDetails(text: string): TemplateResult {
  return ownerHtml(text)
}
