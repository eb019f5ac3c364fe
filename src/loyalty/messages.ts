import { phone } from '../bridge/phone.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { alerts } from '../ui/alerts.ts'

export const messages = {
  /** Shows a message whose line breaks are written "[newline]". */
  tell(title: string, message: string, handler: () => void = () => {}): void {
    const lines = (lineBreak: string) => message.replace(/\[newline\]/gi, lineBreak)
    const dialogs = platformInfo.isDeviceOs(platformInfo.ANDROID) ? phone()?.plugins.dialogs : undefined
    if (dialogs) dialogs.alert(lines('\n'), handler, title, 'Done')
    else alerts.alert(title, lines('<br>'), handler)
  },
}
