import { html } from 'lit-html'
import { isSideNavigation, state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { Button, Panel, type Component, type Item, type PanelConfig } from '../screen/index.ts'
import { colours } from '../shell/appearance/colours.ts'
import { dispatch } from '../shell/dispatch.ts'
import { createPage, pageBackground } from '../shell/page.ts'
import { showMore } from '../shell/showMore.ts'
import { button } from '../ui/button.ts'
import { imageMask } from '../ui/imageMask.ts'
import type { LoyaltyTotals } from './amounts.ts'
import { loyaltyStore } from './loyaltyStore.ts'
import { scanOnTap } from './scanButton.ts'
import { LoyaltyScheme } from './scheme.ts'
import { wording } from './wording.ts'

interface LoyaltyPanelOptions {
  tab?: Tab | false | undefined
  /** Runs when the user goes back. */
  onBackFunction?: (() => void) | false | undefined
}

export const loyaltyTab = {
  LoyaltyScheme,

  /** One for each tab that has been opened. */
  schemes: [] as { title: string; id: string; val: LoyaltyScheme }[],

  /** The card of a tab on the bar, or else a page that is on show at once. */
  open(
    title: string,
    tabId: string,
    isMain: boolean,
    { tab, onBackFunction }: LoyaltyPanelOptions = {},
  ): Panel {
    const record = tab || dispatch.findTabById(state.json_Tab_buf?.tabs, tabId)
    const scheme = schemeOf(title, tabId, isMain, record)
    const config = pageConfig(title, scheme, record)
    if (isMain) {
      const card = Object.assign(new Panel(config), { loyaltyFacade: scheme })
      scheme.setCard(card)
      return card
    }
    const close = () => {
      page.hide({ type: 'slide', direction: 'right', onEnd: () => page.destroy() })
      if (onBackFunction && !isSideNavigation()) onBackFunction()
    }
    const panel = createPage({ ...config, tab: record, buttons: redeemButtons(scheme) }, close)
    const page: LoyaltyPage = Object.assign(panel, { loyaltyFacade: scheme })
    scheme.setPage(page)
    state.global_moretierloyalty_in_app = page
    return showMore(page)
  },
}

/** A page of a loyalty tab, by which other code finds what stands behind it. */
type LoyaltyPage = Panel & { loyaltyFacade: LoyaltyScheme }

/** The title-bar buttons of a card on the bar; undefined for the usual ones. */
export function buttonsOf(card: Component | undefined): Item[] | undefined {
  const scheme = (card as LoyaltyPage | undefined)?.loyaltyFacade
  return scheme?.allowCustomRedeem() ? redeemButtons(scheme) : undefined
}

/** For staff: to redeem or award any number of points. */
function redeemButtons(scheme: LoyaltyScheme): Item[] {
  const handler = () => void scheme.openRedeemForm()
  return [{ xtype: 'spacer' }, button.createHeaderConfig({ text: 'Redeem', handler })]
}

function schemeOf(title: string, id: string, isMain: boolean, tab: Tab | undefined): LoyaltyScheme {
  const known = loyaltyTab.schemes.find((entry) => String(entry.id) === String(id))
  if (known) return known.val
  const scheme = new loyaltyTab.LoyaltyScheme(title, isMain, {
    tab: tab ?? { tab_id: id, tab_parent_id: '0', name: 'loyalty', label: title },
  })
  loyaltyTab.schemes.push({ title, id, val: scheme })
  // The start could not wait for its data.
  if (!loyaltyStore.tab(id)) void scheme.update()
  return scheme
}

function pageConfig(title: string, scheme: LoyaltyScheme, tab: Tab | undefined): PanelConfig {
  return {
    title,
    cls: 'loyalty_page',
    layout: 'vbox',
    scroll: true,
    bodyStyle: groundOf(tab),
    items: [head(scheme), scheme.createOfferList()],
    listeners: { render: () => imageMask.apply() },
  }
}

/** `pageParts` finds its parts by their place. */
function head(scheme: LoyaltyScheme): PanelConfig {
  const { tab_id } = scheme.getTab()
  const canCheckIn = loyaltyStore.canCheckIn(tab_id)
  const canScan = loyaltyStore.canScan(tab_id)
  const hidden = !canCheckIn && !canScan
  const checkIn = earnButton('Check In', 'checkin', !canCheckIn).on('tap', () => scheme.checkIn())
  const scan = scanOnTap(earnButton('Scan QR', 'qrcode', !canScan), () => scheme.scan())
  return {
    cls: 'loyalty_head',
    items: [
      pointsTotal(scheme.getUserPoints().read()),
      { cls: 'loyalty_invitation', hidden, content: 'Choose an option to earn more points!' },
      { cls: 'loyalty_ways', layout: 'hbox', hidden, items: [checkIn, scan] },
    ],
  }
}

function pointsTotal(totals: LoyaltyTotals): PanelConfig {
  return {
    cls: 'loyalty_points',
    content: html`Your current points total is
      <div class="points_total">${wording.points(totals)}</div>`,
  }
}

function earnButton(text: string, icon: 'checkin' | 'qrcode', hidden: boolean): Button {
  return new Button({
    cls: `loyalty_way loyalty_${icon}`,
    ui: 'plain',
    hidden,
    text,
    html: html`<span class="loyalty_way_icon" vl-mask="icons/loyalty/${icon}-icon.png"></span>`,
  })
}

/** The tab's own colour or picture, else a light grey; a dark app stays dark. */
function groundOf(tab: Tab | undefined): string {
  const hasOwn = tab?.bg && tab.bg !== 'false'
  const isDark = colours.contrastColour(state.json_AppearanceInfo?.page_colour ?? '', 0.5, 'dark', '') !== ''
  return pageBackground(hasOwn || isDark ? tab : { bg: '#F7F7F6' })
}
