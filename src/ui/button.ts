import { html, type TemplateResult } from 'lit-html'
import { calls } from '../core/calls.ts'
import { own } from '../core/own.ts'
import { isSideNavigation, state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import type { Button, ButtonConfig } from '../screen/button.ts'
import { classes } from '../screen/classes.ts'
import type { Description } from '../screen/create.ts'
import { handlerOf, type Listeners } from '../screen/events.ts'
import { cssUrl } from './cssUrl.ts'
import { imageMask } from './imageMask.ts'
import { localiseText } from './localiseText.ts'

/** A button's settings. Those that the factory doesn't know stay on the button, for its tap handler. */
interface ButtonOptions extends ButtonConfig {
  /** The role of the button, by which a tab may change it. */
  vl_button_type?: string | undefined
  tab_json?: Partial<Tab> | undefined
  [key: string]: unknown
}

export interface BackOptions extends ButtonOptions {
  /** A back style; the app's own when missing. */
  type?: number | undefined
  /** The button is never the side menu's burger. */
  preventBurgerButton?: boolean | undefined
}

export type ButtonDescription = { xtype: 'button'; cls: string } & ButtonConfig

const styleWords = ['rounded', 'box', 'flat', 'icon'] as const

/** Icons whose style rules are on the page. */
const customIcons = new Set<string>()

/**
 * Makes the buttons of title bars and pages, in the styles that the app and its tabs choose.
 *
 *     button.createConfig({ text: 'Book', handler: () => book() }) // on a page
 *     button.createHeaderConfig({ text: 'Edit', handler: () => edit() }) // in a title bar
 *     button.createHeaderIconConfig({ iconCls: 'add', label: 'New entry', handler: () => add() })
 */
export const button = {
  /** Page buttons. */
  global: {
    ROUNDED: 0,
    BOX: 1,
    FLAT: 2,
    ICON: 3,
    /** The class word of a style; of the app's own without one. */
    toString(style?: unknown): string {
      return styleWord(style ?? state.json_AppearanceInfo?.global_button_style)
    },
  },

  /** Title-bar buttons. */
  header: {
    ROUNDED: 0,
    BOX: 1,
    FLAT: 2,
    ICON: 3,
    toString(style?: unknown): string {
      return styleWord(style ?? state.json_AppearanceInfo?.header_button_style)
    },
  },

  back: {
    UNDEFINED: -1,
    BASIC: 0,
    ARROW: 1,
    ARROW_BACK: 2,
    ARROW_LABEL: 3,
    getCurrentStyle(style?: number | null): unknown {
      const isChosen = style != null && style !== button.back.UNDEFINED
      return isChosen ? style : state.json_AppearanceInfo?.back_button_style
    },
  },

  createConfig(options: ButtonOptions = {}): ButtonDescription {
    const cls = `button button-${button.resolveButtonClass((style) => button.global.toString(style), options)}`
    return describe({ text: 'Title' }, cls, options)
  },

  createHeaderConfig(options: ButtonOptions = {}): ButtonDescription {
    return describe({ text: 'Title' }, `button ${headerClass(options)}`, options)
  },

  /** The caller gives the icon class and, for screen readers, a label. */
  createHeaderIconConfig(options: ButtonOptions = {}): ButtonDescription {
    const icon = { iconMask: true, ui: 'round' } as const
    return button.applyIconMasking(describe(icon, `button ${headerClass(options)}`, options))
  },

  createAboutConfig(options: ButtonOptions = {}): Description {
    if (state.json_AboutInfo?.no_about_btn === 'true') return button.createPreferencesConfig()
    return button.createHeaderConfig({
      vl_button_type: 'about',
      text: localiseText.getText('nav|button|about', { case: 'title' }),
      cls: 'aboutButton',
      handler: () => calls.onAbout?.(),
      ...options,
    })
  },

  /** The gear, or a spacer in apps without preferences. */
  createPreferencesConfig(): Description {
    const isOff = [true, 1, '1'].includes(state.json_AboutInfo?.no_preferences_btn ?? false)
    if (isOff || state.app.appearance?.navigation_type === 'external') return { xtype: 'spacer' }
    return button.createHeaderIconConfig({
      vl_button_type: 'preferences',
      iconCls: 'settings',
      label: localiseText.getText('nav|button|preferences', { case: 'title' }),
      cls: 'vl-button-preferences',
      style: 'border-radius: 18px;',
      handler: () => calls.onPreferences?.(),
    })
  },

  /**
   * The way out of a child panel, or the side menu's burger. Build it together with the panel: which of the two it is
   * depends on what is open at that moment.
   */
  createBackConfig({ type, preventBurgerButton, ...options }: BackOptions = {}): ButtonDescription {
    if (!preventBurgerButton && belongsToSideMenu()) return burger(options)
    const appStyle = button.back.getCurrentStyle(type)
    const tabStyle = options.tab_json?.headerButtons?.back?.style
    const isOtherForm =
      isArrow(tabStyle) !== isArrow(appStyle) && (isArrow(tabStyle) || tabStyle === button.back.BASIC)
    const style = isOtherForm ? tabStyle : appStyle
    if (!isArrow(style)) return button.createBackBasicConfig(options)
    const text =
      style === button.back.ARROW
        ? ''
        : style === button.back.ARROW_BACK
          ? backText()
          : options.text || backText()
    return button.createBackArrowConfig({ ...options, text })
  },

  /** "Back", with the look of the other title-bar buttons. */
  createBackBasicConfig(options: ButtonOptions = {}): ButtonDescription {
    return button.createHeaderConfig({
      vl_button_type: 'back',
      ...options,
      cls: join('back-button-basic', options.cls),
      text: backText(),
    })
  },

  /** An arrow without a frame, with the text beside it. */
  createBackArrowConfig(options: ButtonOptions = {}): ButtonDescription {
    const { vl_button_type = 'back', tab_json, listeners, cls, text, ...settings } = options
    const word = headerClass({ vl_button_type, tab_json })
    return {
      label: text ? undefined : backText(),
      ...settings,
      xtype: 'button',
      text,
      cls: join(`${word} back-button-arrow`, cls),
      html: html`<span class="back-arrow" vl-mask="icons/back-toolbar.png"></span>`,
      listeners: onRender(listeners, () => {
        setTimeout(() => imageMask.apply(), 1000)
      }),
    }
  },

  /** Lays over a button what the tab says about buttons of this type. */
  applyTabOverrides(
    description: ButtonDescription,
    type: string,
    tab: Partial<Tab> | undefined,
  ): ButtonDescription {
    const override = own(tab?.headerButtons, type)
    if (!override) return description
    const result = { ...description }
    const name = override.label ?? result.text
    if (override.label != null) {
      Object.assign(result, { text: override.label, iconMask: false, ui: 'normal', iconCls: undefined })
    }
    let colour = String(state.json_AppearanceInfo?.header_button_text ?? '')
    const rules: string[] = []
    for (const [property, value] of Object.entries(override.rules ?? {})) {
      if (value == null) continue
      if (property === 'color') colour = value
      if (property === 'color' && result.text) {
        result.html = colouredLabel(result.html, result.text, value)
        result.text = ''
      } else rules.push(`${property}: ${property === 'border' ? `1px solid ${value}` : value};`)
    }
    if (rules.length > 0) result.style = addStyle(result.style, rules.join(''))
    if (override.icon) {
      const stem = `button-${tab?.tab_id}-${type}`
      Object.assign(result, { iconMask: true, ui: 'round', text: '', html: undefined })
      result.iconMaskCls = `${stem}-mask`
      result.iconCls = `${stem}-icon`
      // A screen reader still says what the text said.
      result.label ??= name
      addIconRules(result, override.icon, colour)
    }
    return result
  },

  /** Lets a script paint the icon where the browser has no masks. */
  applyIconMasking(description: ButtonDescription): ButtonDescription {
    if (!imageMask.applicable()) return description
    const paint = (self: Button) => {
      setTimeout(() => imageMask.replaceIcon(self), 100)
    }
    return { ...description, listeners: onRender(description.listeners, paint) }
  },

  /** The class word of a button: of the tab's style for it if there is one, else of the app's. */
  resolveButtonClass(toString: (style?: unknown) => string, options: ButtonOptions): string {
    const override = own(options.tab_json?.headerButtons, options.vl_button_type ?? 'button')
    return toString(override?.style ?? undefined)
  },
}

function styleWord(style: unknown): string {
  return (typeof style === 'number' && styleWords[style]) || 'rounded'
}

function headerClass(options: ButtonOptions): string {
  const word = button.resolveButtonClass((style) => button.header.toString(style), options)
  return `header-button header-button-${word}`
}

function describe(defaults: ButtonConfig, cls: string, options: ButtonOptions): ButtonDescription {
  const { vl_button_type = 'button', tab_json, ...settings } = options
  const description = { ...defaults, ...settings, xtype: 'button' as const, cls: join(cls, settings.cls) }
  return button.applyTabOverrides(description, vl_button_type, tab_json)
}

function isArrow(style: unknown): boolean {
  const { ARROW, ARROW_BACK, ARROW_LABEL } = button.back
  return style === ARROW || style === ARROW_BACK || style === ARROW_LABEL
}

function belongsToSideMenu(): boolean {
  const isFirstPage = !state.prev_active_panel && isSideNavigation()
  if (isFirstPage) return true
  return Boolean(state.sideMenu && (state.sideMenu.isVisible() || state.tapped_item_isInSideMenu))
}

function burger(options: ButtonOptions): ButtonDescription {
  const { handler, listeners, hidden, ui } = options
  state.tapped_item_isInSideMenu = false
  const step = handler ?? handlerOf(listeners?.tap)
  calls.setBackStep?.(step ? () => void (step as () => unknown)() : false)
  return {
    xtype: 'button',
    cls: 'button-burger',
    label: localiseText.getText('nav|button|menu', { case: 'title' }),
    html: html`<span class="fa">${'\uf0c9'}</span>`,
    handler,
    listeners,
    hidden,
    ui,
  }
}

function backText(): string {
  return localiseText.getText('nav|button|back', { case: 'title' })
}

function colouredLabel(before: ButtonConfig['html'], text: string, colour: string): TemplateResult {
  return html`${before}<span class=${classes.buttonLabel} style="color: ${colour}">${text}</span>`
}

function addStyle(style: ButtonConfig['style'], rules: string): string {
  const before =
    typeof style === 'object'
      ? Object.entries(style)
          .map(([property, value]) => `${property}: ${value};`)
          .join('')
      : (style ?? '')
  return before && !before.endsWith(';') ? `${before}; ${rules}` : before + rules
}

/** The icon as a mask in the button's colour. The rules are added once, however often the button is built. */
function addIconRules(
  { iconCls = '', iconMaskCls, cls }: ButtonDescription,
  icon: string,
  colour: string,
): void {
  if (customIcons.has(iconCls)) return
  customIcons.add(iconCls)
  const size = cls.includes('flat') ? '30px' : '20px'
  const mask = (property: string, value: string) =>
    `-webkit-mask-${property}: ${value}; mask-${property}: ${value};`
  const sheet = document.createElement('style')
  sheet.textContent = `
    .${classes.button} .${CSS.escape(iconMaskCls ?? '')} {
      margin: 0 auto; width: ${size}; height: ${size};
      background-color: ${colour} !important;
      ${mask('repeat', 'no-repeat')} ${mask('size', size)}
    }
    .${CSS.escape(iconCls)} { ${mask('image', cssUrl(icon))} }`
  document.head.append(sheet)
}

/** Adds a render listener before the caller's own. */
function onRender(listeners: Listeners | undefined, first: (self: Button) => void): Listeners {
  const own = handlerOf(listeners?.render) as ((self: Button) => unknown) | undefined
  const render = (self: Button) => {
    first(self)
    own?.(self)
  }
  return { ...listeners, render }
}

function join(...names: (string | undefined)[]): string {
  return names.filter(Boolean).join(' ')
}
