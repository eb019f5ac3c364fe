import { onPhone, phone, shellQueue } from '../bridge/phone.ts'
import { initTasks } from '../core/initTasks.ts'
import { Local, local } from '../core/local.ts'
import { own } from '../core/own.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { registry } from '../core/registry.ts'
import { AppcodeCache } from '../core/serverCaches.ts'
import { ownAppcode, settings } from '../core/settings.ts'
import { stringTools } from '../core/tools/string.ts'
import { navigate } from '../shell/navigate.ts'
import { alerts } from '../ui/alerts.ts'

/** What an address asks for: `scheme://name/sub/sub?name=value`. */
interface DeepLinkCommand {
  name: string
  /** The rest of the path. */
  sub: DeepLinkCommand | null
  /** Only the outermost command has them. */
  params?: Record<string, string>
}

type Handler = (command: DeepLinkCommand, params: Record<string, string>) => void

/** Addresses of the app's own scheme, with which other apps and web pages open it. */
export const URLSchemeHandler = {
  /** What the player can be asked for. Addresses with other names are dropped. */
  handlers: {
    [settings.previewCommandName]: openPreview,
    [settings.alertCommandName]: showAlert,
  } as Record<string, Handler>,

  /** Takes the addresses that came before the player, and on Android those that come from now on. */
  init(): void {
    URLSchemeHandler.processQueue()
    onPhone('deviceready', listen)
  },

  processQueue(): void {
    const queue = shellQueue('vl_URLSchemeHandler_queue')
    while (queue.length > 0) URLSchemeHandler.process(String(queue.shift()))
  },

  process(address: string): void {
    const command = URLSchemeHandler.parse(address)
    if (command) URLSchemeHandler.run(command, command.params ?? {})
  },

  run(command: DeepLinkCommand, params: Record<string, string>): void {
    own(URLSchemeHandler.handlers, command.name)?.(command, params)
  },

  parse(address: string): DeepLinkCommand | undefined {
    const [, rest] = splitOnce(address, '://')
    const [path, query] = splitOnce(rest, '?')
    const command = URLSchemeHandler.parseCommandString(path)
    return command ? { ...command, params: URLSchemeHandler.parseCommandParams(query) } : undefined
  },

  parseCommandString(text: string, separator = '/'): DeepLinkCommand | null {
    if (!text) return null
    // A path that begins with the separator is one name, which no handler has.
    if (text.startsWith(separator)) return { name: text, sub: null }
    const [name, rest] = splitOnce(text, separator)
    return { name, sub: URLSchemeHandler.parseCommandString(rest, separator) }
  },

  parseCommandParams(query: string): Record<string, string> {
    const pairs = query.split('&').filter(Boolean)
    return Object.fromEntries(
      pairs.map((pair) => {
        const [name = '', value = ''] = pair.split('=').map(decoded)
        return [name, value]
      }),
    )
  },
}

function listen(): void {
  if (!platformInfo.isNative(platformInfo.ANDROID)) return
  const receive = (event?: { data?: { url?: string } }) => {
    if (event?.data?.url) URLSchemeHandler.process(event.data.url)
  }
  phone()?.plugins.events?.registerListener('url.open', receive, receive)
}

/** `preview/<appcode>` or `preview/<appcode>/tab/<tab>`: the preview player changes to another app. */
function openPreview({ sub }: DeepLinkCommand): void {
  if (!settings.IS_PREVIEW_APP || !sub?.name) return
  const appcode = sub.name
  // An app that the builder holds ready for this device would come in its place.
  void AppcodeCache.clear()
  const tab = sub.sub?.name === 'tab' && sub.sub.sub?.name
  // It looks for the tab in its own part of the store.
  if (tab) navigate.cacheTabChange({ appcode, tab }, new Local(appcode))
  const deviceid = local.getItem('deviceToken')
  registry.whenThere('openOtherApp', ownAppcode, { username: appcode, password: '', appcode, deviceid })
}

/** Any web page can open such an address: its words are shown as they are, never as markup. */
function showAlert(_command: DeepLinkCommand, { title, msg }: Record<string, string>): void {
  const message = stringTools.escapeHtml(msg || 'provoked an alert')
  initTasks.runAfter({ ref: 'deepLink_alert', fn: () => void alerts.alert(title || 'Alert', message) })
}

/** The second part is empty when the text has no separator. */
function splitOnce(text: string, separator: string): [string, string] {
  const at = text.indexOf(separator)
  return at < 0 ? [text, ''] : [text.slice(0, at), text.slice(at + separator.length)]
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}
