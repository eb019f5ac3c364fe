import { platformInfo } from '../../core/platformInfo.ts'
import { state } from '../../core/state.ts'
import { cssUrl } from '../../ui/cssUrl.ts'
import { accentOn, inkOn } from './accent.ts'
import { colours } from './colours.ts'
import { on, type Rule } from './css.ts'
import { hasSurface, isZero, type Look } from './document.ts'
import { appearance } from './values.ts'

/**
 * The look of the app: who is coloured how, and when. Of rules with equal weight the later one wins, so the order
 * matters, and so does the number of classes in a target.
 */
export function styleRules(look: Look): Rule[] {
  const isSide = appearance.navigation_type === 'side'
  const hasTabBar = appearance.navigation_type === 'tabbar'
  const hasLabels = !isZero(look.nav_labels)
  const hasPlainRows = state.show_oddeven === 'false'
  const hasStripedTiers = state.show_oddeven === 'true'
  const hasMenuDetails = hasStripedTiers && isSide
  const hasMenuStripes = hasMenuDetails && Number(look.nav_odd_even) === 1
  const isFlat = look.style === 'flat'
  // Strong colours alone don't make an app dark: its dialogs stay white.
  const isDarkApp = colours.contrastColour(look.page_colour, 0.3, 'dark', 'light') === 'dark'
  const isTabBarClear = look.tabbar_style === 'transparent'
  const isHeaderClear = look.headerbar_style === 'transparent'
  const statusBar = platformInfo.requiresSpaceForStatusBar()
  const homeIndicator = platformInfo.requiresSpaceForSoftwareHomeButton()

  const gradient = (colour: string, opacity?: number | string) =>
    colours.getWebkitGradientImage(colour, look.style, opacity)
  const darker = (colour: string) => colours.multiplyCssColour(colour, 0.9)
  const clear = (colour: string, opacity: number | string) => colours.transparentColor(colour, opacity)
  const blackOrWhiteOn = (colour: string) => colours.contrastColour(colour, 0.5, '#FFFFFF', '#000000')
  const greyOrWhiteOn = (colour: string) => colours.contrastColour(colour, 0.8, '#FFFFFF', '#333333')
  const px = (length: number) => `${length}px`
  // The window may get another height: the phone is turned, the browser's bars go away.
  const contentHeight = `calc(var(--window-height) - ${px(state.app_height - state.app_content_height)})`

  const separator = `solid 1px ${look.sep_line}`
  const border = look.button_border === null ? 'none' : `1px solid ${look.button_border}`
  const inverseBorder = look.button_border === null ? 'none' : `1px solid ${look.button_bg}`
  const buttonLook = { 'background-image!': gradient(look.button_bg), 'color!': look.button_text }
  const headerLook = {
    'background-image!': gradient(look.header_bar),
    'background-color': 'transparent',
    'border-bottom!': `solid 1px ${colours.multiplyCssColour(look.header_bar, 0.9, true)}`,
    'font-size': '14px',
    'color!': look.header_bar_text,
  }
  const headerButtonLook = {
    ...(look.header_button_bg !== null && hasSurface(look)
      ? { 'background-image!': gradient(look.header_button_bg) }
      : { 'background-image!': 'none', 'background-color!': 'transparent' }),
    'color!': look.header_button_text,
    'border!':
      look.header_button_border !== null && hasSurface(look)
        ? `1px solid ${look.header_button_border}`
        : 'none',
  }
  /** A ground of that colour, with all that stands on it. */
  const paperLook = (ground: string) => ({ '--accent': accentOn(ground), ...inkOn(ground) })
  const selectionLook = {
    'background-image!': isFlat ? 'none' : gradient(look.button_bg),
    'background-color!': 'inherit',
  }
  const oddRow = { 'background-color!': look.odd_row, 'color!': look.odd_text }
  const evenRow = { 'background-color!': look.even_row, 'color!': look.even_text }
  const menuStripe = (colour: string) => ({
    'background-color!': clear(colour, look.nav_odd_even_transparency),
    'color!': look.nav_side_text,
  })
  const pagePaint = { ...inkOn(look.page_colour), 'background-color!': look.page_colour }

  const pressed = `${on.button}${on.buttonPressed}`
  const headerToolbar = `${on.toolbar}.header_bar`
  const darkToolbar = `${on.toolbar}${on.toolbarDark}`
  const darkTabBar = `${on.tabBar}${on.toolbarDark}`
  const tabBar = `${darkTabBar}${on.dockedBottom}`
  const checkoutBar = `${on.toolbar}${on.dockedBottom}.footer_bar.checkout_control_bar`
  const menuRow = `${on.list}.side_menu_list ${on.row}`
  const oddListRow = `.oddevenlist ${on.row}:nth-child(odd)`
  const evenListRow = `.oddevenlist ${on.row}:nth-child(even)`
  // Heavier than any rule that colours rows by their position.
  const selectedRow = `${on.row}${on.rowSelected}${on.rowSelected}${on.rowSelected}`

  return [
    ['html, body, input, textarea, keygen, select, button', { 'font-family': look.font_family }],

    // What has no rule of its own, and the style sheets of features, take the app's colours from here. Dialogs are white,
    // in dark apps a little lighter than the page.
    [
      ':root',
      {
        '--page': look.page_colour,
        '--odd-row': look.odd_row,
        '--odd-text': look.odd_text,
        '--even-row': look.even_row,
        '--even-text': look.even_text,
        '--row-line': look.sep_line,
        '--button': look.button_bg,
        '--button-text': look.button_text,
        '--section': look.category_section,
        '--section-text': blackOrWhiteOn(look.category_section),
      },
    ],
    [':root, .x-light', { '--accent': accentOn('#ffffff') }],
    [on.fullscreen, paperLook(look.page_colour)],
    [on.floating, paperLook(colours.multiplyCssColour(look.page_colour, 1.25)), isDarkApp],
    // On a dark tab of a light app, browsers would put a white ground behind frames, and owners have written white words for the
    // tab's colour.
    [
      `:where(${on.fullscreen}) :is(iframe, object, embed)`,
      { 'color-scheme': 'light' },
      blackOrWhiteOn(look.page_colour) === '#000000',
    ],

    // The frame of side navigation.
    ['#tabpanel', { background: 'transparent' }, isSide],
    [`#tabpanel ${on.panelBody} ${on.panel}`, { 'z-index': 2000 }, isSide],
    ['.tab_full_height', { 'height!': contentHeight }, isSide],

    // Pages and rows.
    ['.home_panel', { 'background-image': cssUrl(look.homepage_image) }],
    [
      on.groupHeader,
      {
        'background-image': gradient(look.category_section),
        'border-width': '0px',
        'border-bottom': separator,
        'color!': blackOrWhiteOn(look.category_section),
      },
    ],
    ['.pagebg', { 'background-color!': 'transparent' }],
    ['.page', { 'background-color!': 'transparent' }],
    ['.page_text', { 'color!': look.page_text_colour }],
    ['.page_text_bg', { 'background-color!': look.page_text_colour }],
    [`.account_panel > ${on.panelBody}`, pagePaint],
    [`.thank_panel ${on.panelBody}`, pagePaint],
    [
      `.page.menu_page_panel, ${on.panel}.sub_menu, .page.coupons-page ${on.list}, .page.loyalty-cards-page ${on.list}`,
      pagePaint,
    ],
    [`.page.takeaway_cart_page, ${checkoutBar}`, { ...pagePaint, color: greyOrWhiteOn(look.page_colour) }],
    // Its tab-bar gradient would lie over the colour that the text is chosen for.
    [checkoutBar, { 'background-image!': 'none' }],
    ['.odd_row', { ...oddRow, 'opacity!': 0.8 }],
    ['.odd_row.menu_product_item .product_description .description', { 'color!': look.odd_text }],
    ['.even_row', { ...evenRow, 'opacity!': 0.8 }],
    ['.even_row.menu_product_item .product_description .description', { 'color!': look.even_text }],
    ['.odd_row .right_arrow_img', { 'background-color': look.odd_text }],
    ['.even_row .right_arrow_img', { 'background-color': look.even_text }],
    ['.cart_item_row:nth-child(odd)', oddRow],
    ['.cart_item_row:nth-child(even)', evenRow],
    [
      '.cart_item_row:nth-child(odd) .cart_item_info_button_tray :is(.cart_remove_button, .cart_note_button)',
      { 'background-color': look.odd_text },
    ],
    [
      '.cart_item_row:nth-child(even) .cart_item_info_button_tray :is(.cart_remove_button, .cart_note_button)',
      { 'background-color': look.even_text },
    ],
    ['.action_row_type_img', { 'background-color': look.even_text }],
    [`${oddListRow} .action_row_type_img`, { 'background-color': look.odd_text }],
    [`${evenListRow} .action_row_type_img`, { 'background-color': look.even_text }],

    // Buttons and select fields. A form's submit button is painted as a whole.
    [
      `.button, .button ${on.buttonPressed}, ${on.button}.button, ${on.form} ${on.button}.submitButton`,
      { ...buttonLook, border },
    ],
    [
      `${on.form} ${on.panelBody} ${on.button}.standard-button:where(:not(.submitButton, .subformButton))`,
      { ...buttonLook, border },
    ],
    [
      `.button.inverse, .button.inverse ${on.buttonPressed}, ${on.button}.button.inverse, ` +
        `${on.form} ${on.button}.inverse.submitButton`,
      { 'background-image!': gradient(look.button_text), 'color!': look.button_bg, border: inverseBorder },
    ],
    [`${on.toolbar} .button, .button ${on.buttonPressed}`, { ...buttonLook, 'border!': border }],
    [
      `${darkToolbar} ${on.button} ${on.iconMask}`,
      { 'background-color': look.button_text, 'background-image': 'none' },
    ],
    [
      `${darkToolbar} ${on.button}.header-button-flat ${on.iconMask}`,
      { 'background-color': look.button_text },
    ],
    [
      '.button-borderless',
      { 'background-image!': gradient(look.button_bg), color: look.button_text, 'border!': 'none' },
    ],
    [`.button-borderless${on.buttonPressed}`, { 'border!': 'none' }],
    [`.doneButtonToolbar ${on.button}`, { 'color!': look.button_text }],
    [`${on.toolbar} ${on.selectText}`, { ...buttonLook, border, 'text-shadow': 'none' }],

    // Buttons of title bars, and all buttons under a finger.
    [`${headerToolbar} .button, ${headerToolbar} .button ${on.buttonPressed}`, headerButtonLook],
    [
      `${darkToolbar}.header_bar ${on.button} ${on.iconMask}`,
      { 'background-color': look.header_button_text, 'background-image': 'none' },
    ],
    [
      `${darkToolbar}.header_bar ${on.button}.header-button-flat ${on.iconMask}`,
      { 'background-color': look.header_button_text },
    ],
    [
      `${headerToolbar} ${on.button}.header-button-flat ${on.buttonLabel}`,
      { color: look.header_button_text },
    ],
    [
      '.button-burger',
      {
        'background!': 'transparent',
        'border!': 0,
        'box-shadow!': 'none',
        'color!': look.header_bar_text,
        'font-size!': '21px',
        'margin-left!': '-5px',
        'text-shadow!': 'none',
      },
    ],
    // Heavier than the next rule, which is meant for buttons with a surface.
    [
      `.button-burger${on.buttonPressed}, ${on.toolbar} ${pressed}.button-burger`,
      { 'background!': 'transparent', 'color!': look.header_bar_text },
    ],
    // In toolbars it must outweigh their buttons. Inverse ones and those of title bars would lose their text in it.
    [
      `${pressed}, ${on.toolbar} ${pressed}:where(:not(.inverse, .header_bar *))`,
      { 'background-image!': gradient(look.button_bg), 'border!': 'none' },
    ],
    ['.vl-button-icon-mask', { 'background-color': look.button_text }],

    // Title bars.
    ['.header_bar', headerLook],
    ['.header_bar_standard', headerLook],
    [
      `.header_bar ${on.toolbarTitle}, ${on.floating} ${on.toolbarLight}:where(:not(${on.pickerBar})) ${on.toolbarTitle}`,
      { color: look.header_bar_text },
    ],
    [`${on.button}.back-button-arrow`, { 'color!': look.header_button_text }],
    [`${on.button}.back-button-arrow .back-arrow`, { 'background-color': look.header_button_text }],

    // Below the phone's status bar. The padding moves the title along with the buttons.
    ['.status_bar', { 'background-color': look.statusbar }, statusBar > 0],
    [
      headerToolbar,
      { 'height!': px(41 + statusBar), 'padding-top!': px(Math.max(0, statusBar - 5)) },
      statusBar > 0,
    ],

    // The tab bar.
    ['.more_tab_item_img', { 'background-color!': look.icon_bg }],
    [tabBar, { 'border-top': `.1em solid ${darker(look.tabbar)}` }],
    [
      `.footer_bar, ${darkTabBar}`,
      { 'background-image': gradient(look.tabbar), 'background-color': 'transparent' },
    ],
    [`${on.tabBar}.footer_bar ${on.tabLabel}`, { 'display!': 'none' }, hasTabBar && !hasLabels],
    [`${tabBar} ${on.tabIcon}`, { 'margin!': '.4em auto .4em' }, hasTabBar && !hasLabels],
    [tabBar, { 'min-height': hasLabels ? '59px' : '52px' }, hasTabBar],

    // Above the phone's home indicator; without a tab bar the pages keep the space themselves.
    ['.footer_bar', { 'padding-bottom': px(homeIndicator) }, homeIndicator > 0],
    [`.device-os-ios ${on.actionSheetBody}`, { 'padding-bottom': px(homeIndicator) }, homeIndicator > 0],
    [
      `.safearea_scroller_panel ${on.scroller}, .content_footer_bar`,
      { 'padding-bottom': px(homeIndicator) },
      homeIndicator > 0 && !hasTabBar,
    ],
    [
      '.content_footer_bar_plus',
      { 'padding-bottom': px(homeIndicator + 10) },
      homeIndicator > 0 && !hasTabBar,
    ],

    // Bars that let the home screen shine through, and its tiles between them.
    [
      `.home_panel_selected .footer_bar, .home_panel_selected ${darkTabBar}`,
      {
        'background-image': gradient(look.tabbar, look.tabbar_transparency),
        'background-color': 'transparent',
        'border-top-color!': clear(darker(look.tabbar), look.tabbar_transparency),
      },
      isTabBarClear,
    ],
    [
      `.home_panel_selected .header_bar, .home_panel_selected ${darkToolbar}, .home_panel .header_bar`,
      {
        'background-image!': gradient(look.header_bar, look.headerbar_transparency),
        'background-color': 'transparent',
        'border-bottom-color!': clear(darker(look.header_bar), look.headerbar_transparency),
      },
      isHeaderClear,
    ],
    [
      '.home_panel_selected .home_tile_container',
      {
        height: contentHeight,
        'margin-bottom!': isTabBarClear ? px(state.tabbar_margin) : null,
        'margin-top!': isHeaderClear ? px(state.headerbar_margin) : null,
      },
    ],

    // The side menu.
    [
      `.bridge_side_menu ${on.list} ${on.row}`,
      { 'border-bottom-color!': clear(look.nav_side_line_colour, 0.5) },
    ],
    [
      '.bridge_side_menu',
      {
        'background-color': clear(look.nav_side_background, isTabBarClear ? look.tabbar_transparency : 1),
      },
    ],

    // The home screen's pictures.
    ['.home-carousel', { 'height!': '100%' }, hasTabBar],
    [`.home-carousel ${on.carouselBody}`, { position: 'absolute', bottom: 0 }, hasTabBar],

    // Icons and labels of the tab bar. Icons are masks: their background shows through the shape.
    [`${on.tabBar} ${on.tab} ${on.tabIcon}`, { 'background-image': gradient(look.tabbar_inactive) }],
    [`${on.tabBar} ${on.tab} .img.with-mask`, { 'background-image': gradient(look.tabbar_inactive) }],
    [`${darkTabBar} ${on.tab} ${on.tabLabel}`, { color: look.tabbar_inactive }],
    [`${on.tabBar} ${on.tabActive} ${on.tabIcon}`, { 'background-image': gradient(look.tabbar_active) }],
    [`${on.tabBar} ${on.tab} .img.active.with-mask`, { 'background-image': gradient(look.tabbar_active) }],
    [`${darkTabBar} ${on.tabActive} ${on.tabLabel}`, { color: look.tabbar_active }],

    // Lines between rows.
    [on.row, { 'border-bottom!': separator, 'border-top!': 'none' }],
    [`${on.floating} ${on.row}`, { 'border-bottom-color!': 'var(--line)' }],
    ['.menu_item_underline', { 'border-color': look.sep_line }],
    ['.cart_item_row', { 'border-bottom': separator }],
    [checkoutBar, { 'border-color': look.sep_line }],

    // Rows, in one colour or in two, and the row under the finger. The side menu has colours of its own.
    [`${on.row}:where(:not(.side_menu_list > *))`, evenRow, hasPlainRows],
    [evenListRow, evenRow, !hasPlainRows],
    [oddListRow, oddRow, !hasPlainRows],
    [`.oddevenlist ${on.row}`, { 'opacity!': 1 }],
    // Its text stands on the button colour or, in the flat style, on what is below the list.
    [selectedRow, { ...selectionLook, 'color!': isFlat ? look.page_text_colour : look.button_text }],
    [`${on.floating} ${selectedRow}`, { 'color!': 'inherit' }, isFlat],
    [`${on.rowSelected} ${on.rowMarker}::after`, { 'border-color!': '#797979' }],

    // Icons of tab lists.
    ['.side_menu_list .bridge_tab_item_img', { 'background-color!': look.tabbar_inactive }],
    ['.side_menu_list .bridge_tab_item_p', { 'color!': look.nav_side_text }],
    ['.bridge_tab_item_img', { 'background-color!': look.icon_bg }],

    ['.background_fit', { 'background-size': `100vw calc(var(--window-height) + ${isSide ? 45 : 0}px)` }],

    // Tab lists begin with the even colours.
    [
      `.odd_even_row_styling > ${on.row}:nth-child(odd)`,
      { 'background-color!': clear(look.even_row, 0.8), 'color!': look.even_text, 'opacity!': 1 },
      hasStripedTiers,
    ],
    [
      `.odd_even_row_styling > ${on.row}:nth-child(even)`,
      { 'background-color!': clear(look.odd_row, 0.8), 'color!': look.odd_text, 'opacity!': 1 },
      hasStripedTiers,
    ],

    // The side menu in detail.
    [
      `${headerToolbar}.side_menu_header_bar`,
      {
        'background-image!': gradient(look.nav_side_header, look.tabbar_transparency),
        'border-bottom!': `.1em solid ${clear(darker(look.nav_side_header), look.tabbar_transparency)}`,
      },
      hasMenuDetails,
    ],
    ['.bridge_side_menu', { 'width!': `${appearance.nav_side_width}%` }, hasMenuDetails],
    [`.side_menu_list ${on.row}:nth-child(odd)`, menuStripe(look.nav_side_odd), hasMenuStripes],
    [`.side_menu_list ${on.row}:nth-child(even)`, menuStripe(look.nav_side_even), hasMenuStripes],
    [
      menuRow,
      { 'border-bottom!': 'none', 'border-top!': 'none' },
      hasMenuDetails && isZero(look.nav_side_lines),
    ],
    [`${menuRow} .bridge_tab_item_label`, { display: 'none' }, hasMenuDetails && !hasLabels],
    [`${menuRow} .bridge_tab_item`, { width: '100%' }, hasMenuDetails && !hasLabels],
    [
      `.more_panel.side_menu, ${menuRow} .bridge_tab_item :is(.bridge_tab_item_img_holder, .bridge_tab_item_img)`,
      { 'margin-left': 'auto', 'margin-right': 'auto' },
      hasMenuDetails && !hasLabels,
    ],
    ['.bridge_side_menu .bridge_tab_item_img', { 'background-color': look.tabbar_inactive }, hasMenuDetails],

    // Single widgets.
    ['.direct_rotatePanel', { 'background-color!': look.category_section }],
    ['.ds_container h1', { 'border-color': look.sep_line }],
    ['.oddEvenRow > * > :nth-child(even)', { ...evenRow, 'opacity!': 1 }],
    ['.oddEvenRow > * > :nth-child(odd)', { ...oddRow, 'opacity!': 1 }],
    [
      '.search-bar div:first-child',
      { 'background-color': look.category_section, color: look.page_text_colour },
    ],
    [
      '.search-bar div > input',
      { 'background-color': look.category_section, opacity: 0.5, color: look.page_text_colour },
    ],
    ['.search-toolbar', { ...inkOn(look.category_section), background: look.category_section, opacity: 1 }],
    ['.cancel_button', { 'color!': `var(--ink, ${look.page_text_colour})` }],
    // The dates of the owner's figures, on the ground of the tab bar.
    ['.user_chart_bar', inkOn(look.tabbar)],
    ['#toDateText', { color: look.tabbar_inactive }],
    ['.webkit_textMask', { 'background-color': look.button_text }],
    [
      '.account_segmented_button_bar',
      { ...pagePaint, 'border-bottom!': separator, 'background-image!': 'none' },
    ],
    [
      `${on.segmented} ${pressed}`,
      { 'background-image!': 'none', 'background-color!': look.button_text, 'color!': look.button_bg },
    ],
    [`.user_action_history ${on.list}`, { ...inkOn(look.page_colour), 'background-color': look.page_colour }],
    [
      '.user_action_history .list_emptyText .eventsEmptyText',
      { 'background-color': 'transparent', color: greyOrWhiteOn(look.page_colour) },
    ],
    [`.new_loyalty_redeem_button`, buttonLook],
    ['.new_loyalty_container', { color: greyOrWhiteOn(look.page_colour), 'border-color': look.sep_line }],
    ['.new_loyalty_container .action_row_type_img', { 'background-color': greyOrWhiteOn(look.page_colour) }],
    // Select and info buttons of record lists take the text colour of their row.
    ['.viewdata-item-selected .viewdata-selectbutton', { 'background-color!': look.even_text }, hasPlainRows],
    ['.viewdata-selectbutton', { 'border-color!': look.even_text }, hasPlainRows],
    ['.viewdata-infobutton', { 'background-color!': look.even_text }, hasPlainRows],
    [
      `${evenListRow}.viewdata-item-selected .viewdata-selectbutton`,
      { 'background-color!': look.even_text },
      !hasPlainRows,
    ],
    [
      `${oddListRow}.viewdata-item-selected .viewdata-selectbutton`,
      { 'background-color!': look.odd_text },
      !hasPlainRows,
    ],
    [`${evenListRow} .viewdata-selectbutton`, { 'border-color!': look.even_text }, !hasPlainRows],
    [`${oddListRow} .viewdata-selectbutton`, { 'border-color!': look.odd_text }, !hasPlainRows],
    [`${evenListRow} .viewdata-infobutton`, { 'background-color!': look.even_text }, !hasPlainRows],
    [`${oddListRow} .viewdata-infobutton`, { 'background-color!': look.odd_text }, !hasPlainRows],
    // As heavy as the rules for buttons, whose surface it replaces.
    [
      `.removeButton, ${on.button}.removeButton, ${on.form} ${on.button}.removeButton`,
      { 'background!': '#990000', 'color!': greyOrWhiteOn('#990000') },
    ],
    ['.page-height-limited', { 'max-height': `calc(var(--window-height) - ${px(state.tabbar_margin)})` }],
    [
      '.vl-tab-lower-panel',
      {
        'background-color': look.lower_panel_background,
        color: blackOrWhiteOn(look.lower_panel_background),
      },
    ],
  ]
}
