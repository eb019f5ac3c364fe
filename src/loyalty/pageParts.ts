import { state } from '../core/state.ts'
import { Panel, type Component } from '../screen/index.ts'
import type { LoyaltyTotals } from './amounts.ts'
import { wording } from './wording.ts'

/** Names the page of a loyalty tab: a panel, or the card on the bar that has the title. */
export interface PageOptions {
  isMain: boolean
  title?: string | undefined
  panel?: Panel | false | undefined
}

/**
 * The parts of a loyalty tab's page by their place: first the head with the points, the invitation to earn more and the
 * buttons, then the offers.
 */
export const pageParts = {
  /** Shows the points in the head of a tab. */
  showPoints(panel: Panel, totals?: LoyaltyTotals): void {
    const place = panel.el.querySelector('.points_total')
    if (place) place.textContent = wording.points(totals)
  },

  pointsHead(options: PageOptions): Panel | undefined {
    const head = part(pageOf(options), 0)
    return options.isMain ? head : part(head, 0)
  },

  invitation(options: PageOptions): Component | undefined {
    return part(pageOf(options), 0)?.items[1]
  },

  ways(options: PageOptions): Panel | undefined {
    return part(part(pageOf(options), 0), 2)
  },

  checkInButton(options: ButtonPlace): Component | undefined {
    return buttonsOf(options)?.items[0]
  },

  scanButton(options: ButtonPlace): Component | undefined {
    return buttonsOf(options)?.items[1]
  },

  offerList(options: PageOptions): Component | undefined {
    return pageOf(options)?.items[1]
  },

  /** The title bar that all cards on the bar share. */
  titleBar(): Component | undefined {
    return state.mainApp?.docked[0]
  },

  /** The height that a head leaves to the offers below it. */
  heightBelow(headerHeight: number): number {
    return state.app_content_height - headerHeight
  },
}

type ButtonPlace = PageOptions | { container: Panel }

function buttonsOf(place: ButtonPlace): Panel | undefined {
  return 'container' in place ? place.container : pageParts.ways(place)
}

function pageOf({ isMain, title, panel }: PageOptions): Panel | undefined {
  if (panel || !isMain) return panel || undefined
  return state.mainApp?.items.find((card): card is Panel => card instanceof Panel && card.title === title)
}

function part(panel: Panel | undefined, position: number): Panel | undefined {
  const item = panel?.items[position]
  return item instanceof Panel ? item : undefined
}
