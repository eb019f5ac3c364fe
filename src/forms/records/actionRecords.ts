import { deviceId } from '../../core/device.ts'
import { isRecord } from '../../core/isRecord.ts'
import { jsonOf, request } from '../../core/request.ts'
import { settings } from '../../core/settings.ts'
import { alerts } from '../../ui/alerts.ts'

interface ActionRecord {
  type?: string
  content?: string
  status?: number
}

/** Records of what users do, kept by the builder's services. */
export const AH_Action = {
  /** Adds a record; gives its id, or false after telling the user what went wrong. */
  async add({ type = '', content = '', status = 0 }: ActionRecord = {}): Promise<unknown> {
    const address = `${settings.serviceURL2}api/action/add_action.php`
    const form = { appcode: settings.appcode, uuid: deviceId(), type, content, status }
    const reply = await request(address, { form })
    if (reply.ended !== 'answer') {
      console.error('Connection Error', address)
      alerts.alertConnectionError(232)
      return false
    }
    const answer = jsonOf(reply)
    if (isRecord(answer) && answer.action_id) return answer.action_id
    console.error('Invalid Response', reply.text)
    alerts.alertApiError(132)
    return false
  },
}
