import { alerts } from '../ui/alerts.ts'
import { whenFree } from '../core/blocked.ts'
import { helpers } from './helpers.ts'
import { calls } from '../core/calls.ts'
import { own } from '../core/own.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { widgetMode } from '../core/widgetMode.ts'

/** A window message. Its other fields depend on the event. */
interface Message {
  event: string
  [field: string]: unknown
}

/** What the page around the player may ask for. */
const commands: Record<string, (message: Message) => void> = {
  changeToTab({ tab_id, tab_type }) {
    if (tab_id && (typeof tab_id === 'string' || typeof tab_id === 'number')) {
      calls.selectTab?.(tab_id)
      state.previewStateTabId = String(tab_id)
    }
    if (tab_type && typeof tab_type === 'string') {
      calls.changeToTabType?.(tab_type)
      state.previewStateTabType = tab_type
    }
  },
  forceLayout() {
    helpers.forceLayout_allPanels()
  },
  openNavigation() {
    if (state.sideMenu) calls.showSideMenu?.()
  },
}

/** Exchanges messages with the page around the player: the builder's simulator, or one that embeds the web app. */
export class Communicator {
  handlers: { event: string; handler: (message: Message) => void }[] = []

  init(): void {
    if (!platformInfo.isSimulator() && !widgetMode.forceInitCommunicator()) return
    window.addEventListener('message', (event) => this.receive(event))
  }

  receive({ origin, data }: MessageEvent): void {
    const message = data as Partial<Message> | null | undefined
    const event = message?.event
    if (!settings.previewOrigins.includes(origin) || !event || typeof event !== 'string') return
    whenFree(() => {
      own(commands, event)?.(message as Message)
      for (const known of this.handlers.filter((one) => one.event === event))
        known.handler(message as Message)
    })
  }

  /** Tells the page around the player something. Only the builder, and pages that it trusts, hear the `details`, too. */
  sendMessage(message: Partial<Message>, details?: Record<string, unknown>): void {
    if (!message || typeof message !== 'object') return
    if (window.parent === window || !location.origin.startsWith('http')) return
    const known = details && settings.previewOrigins.find((origin) => origin === parentOrigin())
    try {
      const whole = { ...message, ...(known && details), sourceName: window.name }
      window.parent.postMessage(whole, known ?? '*')
    } catch {
      // The message holds something that can't leave the page.
    }
  }

  on(event: string, handler: (message: Message) => void): this {
    this.handlers.push({ event, handler })
    return this
  }
}

/** Not every browser says it outright. It decides what is sent; whether that arrives, the browser checks by itself. */
function parentOrigin(): string | undefined {
  const ancestors = location.ancestorOrigins as DOMStringList | undefined
  return ancestors?.[0] ?? (URL.canParse?.(document.referrer) ? new URL(document.referrer).origin : undefined)
}

/** Stops actions that only a phone can perform, and says so. */
export class Warning {
  // The origins of an action are bits.
  readonly ABOUT = 1
  readonly NATIVE_BROWSER = 2
  readonly MAIL_TO = 4

  suppressLevel = 0

  /** Actions of these origins are dropped without a word. */
  setSuppressWarningLevel(origins: number): void {
    this.suppressLevel = origins
  }

  /** True when the caller must drop its action. */
  show({ origin = 0, callback }: { origin?: number; callback?: () => void } = {}): boolean {
    if (origin & this.suppressLevel) return true
    if (!platformInfo.isSimulator()) return false
    new alerts.MessageBox({
      title: 'Action Not Supported',
      message: 'This action is not supported using the Online Preview App',
      callback: () => callback?.(),
    })
    return true
  }
}

export const simulatorCommunicator = new Communicator()
export const simulatorWarning = new Warning()
