import { beforeEach, describe, expect, it, vi } from 'vitest'
import { calls } from '../core/calls.ts'
import { state } from '../core/state.ts'
import { create, Panel, type Button } from '../screen/index.ts'
import { button, type BackOptions, type ButtonDescription } from './button.ts'

const { BASIC, ARROW, ARROW_BACK, ARROW_LABEL, UNDEFINED } = button.back

beforeEach(() => {
  state.json_AppearanceInfo = { header_button_style: 2, back_button_style: BASIC, header_button_text: '#eee' }
  state.json_AboutInfo = {}
  state.app.appearance = undefined
  state.prev_active_panel = undefined
  state.sideMenu = undefined
  state.tapped_item_isInSideMenu = false
})

const rendered = (description: ButtonDescription) => (create(description) as Button).el

describe('back buttons', () => {
  it.each([
    ['an arrow alone drops the text', ARROW, undefined, 'arrow', ''],
    ['an arrow with the usual word', ARROW_BACK, undefined, 'arrow', 'Back'],
    ['an arrow with a label', ARROW_LABEL, undefined, 'arrow', 'Menu'],
    ['basic always says Back', BASIC, undefined, 'basic', 'Back'],
    ['an unknown style is basic', 9, undefined, 'basic', 'Back'],
    ['a tab brings the frame back', ARROW, BASIC, 'basic', 'Back'],
    ['a tab brings the arrow', BASIC, ARROW_LABEL, 'arrow', 'Menu'],
    ['of two arrows the app has its way', ARROW, ARROW_LABEL, 'arrow', ''],
    ['an undefined style of a tab changes nothing', ARROW_BACK, UNDEFINED, 'arrow', 'Back'],
  ])('%s', (_, appStyle, tabStyle, form, text) => {
    state.json_AppearanceInfo = { back_button_style: appStyle }
    const tab_json = tabStyle === undefined ? {} : { headerButtons: { back: { style: tabStyle } } }
    const element = rendered(button.createBackConfig({ text: 'Menu', tab_json }))
    expect(element.className).toContain(`back-button-${form}`)
    expect(element.textContent?.trim()).toBe(text)
    expect(element.classList.contains('button')).toBe(form === 'basic')
  })

  it('become the burger where the side menu is the way back, and leave it their step', () => {
    const setBackStep = vi.fn()
    calls.setBackStep = setBackStep
    const handler = vi.fn()
    const isBurger = (options: BackOptions = {}) =>
      button.createBackConfig({ handler, cls: 'mine', ...options }).cls === 'button-burger'

    state.app.appearance = { navigation_type: 'side' } as typeof state.app.appearance
    expect(isBurger()).toBe(true)
    ;(setBackStep.mock.calls[0]?.[0] as () => void)()
    expect(handler).toHaveBeenCalledOnce()
    expect(isBurger({ preventBurgerButton: true })).toBe(false)

    state.prev_active_panel = new Panel({})
    expect(isBurger()).toBe(false)
    state.sideMenu = new Panel({})
    expect(isBurger()).toBe(false)
    state.tapped_item_isInSideMenu = true
    expect(isBurger()).toBe(true)
    expect(state.tapped_item_isInSideMenu).toBe(false)
  })
})

describe('what a tab says about its buttons', () => {
  const header = (override: object, options: object = {}) =>
    button.createHeaderConfig({
      vl_button_type: 'edit',
      text: 'Edit',
      tab_json: { tab_id: '7', headerButtons: { edit: override } },
      ...options,
    })

  it('changes label, style and class word, and keeps what the caller gave', () => {
    const config = header(
      { label: 'Change', style: 1, rules: { border: 'red', margin: null, 'font-size': '12px' } },
      { cls: 'mine', style: 'top: 1px', listing_id: 5 },
    )
    expect(config).toMatchObject({ text: 'Change', listing_id: 5 })
    expect(config.cls).toBe('button header-button header-button-box mine')
    expect(config.style).toBe('top: 1px; border: 1px solid red;font-size: 12px;')
    expect(header({ style: '1' }).cls).toContain('header-button-rounded')
  })

  it('colours the text itself, or the button when it has none', () => {
    const text = rendered(header({ rules: { color: 'red' } }))
    expect(text.getAttribute('style')).toBeNull()
    expect(text.querySelector<HTMLElement>('.x-button-label')?.style.color).toBe('red')
    expect(header({ rules: { color: 'red' } }, { text: '' }).style).toBe('color: red;')
  })

  it('puts a picture in the place of the text, with rules that are added once', () => {
    const override = { label: 'Change', icon: 'https://host/a "b").png' }
    const before = document.head.childElementCount
    header(override)
    const element = rendered(header(override))
    expect(element.textContent?.trim()).toBe('')
    expect(element.getAttribute('aria-label')).toBe('Change')
    expect(element.querySelector('.button-7-edit-mask.button-7-edit-icon')).not.toBeNull()
    expect(document.head.childElementCount).toBe(before + 1)
    const rules = document.head.lastElementChild?.textContent
    expect(rules).toContain(String.raw`url("https://host/a \"b\").png")`)
    // Flat buttons have no frame, so their icon is larger.
    expect(rules).toContain('width: 30px')
  })
})

it('leaves a spacer where an app wants neither about nor preferences', () => {
  expect(button.createAboutConfig()).toMatchObject({
    cls: 'button header-button header-button-flat aboutButton',
    text: 'About',
  })
  state.json_AboutInfo = { no_about_btn: 'true' }
  expect(button.createAboutConfig()).toMatchObject({ iconCls: 'settings' })
  state.json_AboutInfo.no_preferences_btn = '1'
  expect(button.createAboutConfig().xtype).toBe('spacer')
})
