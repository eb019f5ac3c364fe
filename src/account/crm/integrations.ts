import { recordsIn } from '../../core/isRecord.ts'
import { state } from '../../core/state.ts'

/** One detail by which the business's own system knows its customers. */
export interface VerificationField {
  id: string
  name: string
  /** "string", "number", "email" or another kind of input. */
  type: string
}

/** A customer system that the business has connected to the app. */
export interface CrmIntegration {
  integration_app_id: string | number
  verification_fields: {
    /** "and": every field must be filled in; else one is enough. */
    operator: string
    fields: readonly VerificationField[]
  }
}

export function crmIntegrations(): CrmIntegration[] {
  return recordsIn(state.json_AboutInfo?.crm_integrations)
}
