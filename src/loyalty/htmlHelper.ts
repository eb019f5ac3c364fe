import { phone } from '../bridge/phone.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { state } from '../core/state.ts'
import { Panel, type Component } from '../screen/index.ts'
import { alerts } from '../ui/alerts.ts'

/** Names the page of a loyalty tab: a panel, or the card on the bar that has the title. */
export interface PageOptions {
  isMain: boolean
  title?: string | undefined
  panel?: Panel | false | undefined
}

/**
 * The messages of loyalty screens, and the parts of a loyalty tab's page by their place: first the head with the points,
 * the invitation to earn more and the buttons, then the offers.
 */
export const HtmlHelper = {
  /** Shows a message whose line breaks are written "[newline]". */
  Alert(title: string, message: string, handler: () => void = () => {}): void {
    const lines = (lineBreak: string) => message.replace(/\[newline\]/gi, lineBreak)
    const dialogs = platformInfo.isDeviceOs(platformInfo.ANDROID) ? phone()?.plugins.dialogs : undefined
    if (dialogs) dialogs.alert(lines('\n'), handler, title, 'Done')
    else alerts.alert(title, lines('<br>'), handler)
  },

  GetPointsDockedPanel(options: PageOptions): Panel | undefined {
    const head = part(pageOf(options), 0)
    return options.isMain ? head : part(head, 0)
  },

  GetDockedButtonsHeader(options: PageOptions): Component | undefined {
    return part(pageOf(options), 0)?.items[1]
  },

  GetDockedButtonsBox(options: PageOptions): Panel | undefined {
    return part(part(pageOf(options), 0), 2)
  },

  GetCheckInDockedButton(options: ButtonPlace): Component | undefined {
    return buttonsOf(options)?.items[0]
  },

  GetQRScanDockedButton(options: ButtonPlace): Component | undefined {
    return buttonsOf(options)?.items[1]
  },

  GetDockedOfferListPanel(options: PageOptions): Component | undefined {
    return pageOf(options)?.items[1]
  },

  /** The title bar that all cards on the bar share. */
  GetRootTabPanelTopPanel(): Component | undefined {
    return state.mainApp?.docked[0]
  },

  /** The height that a head leaves to the offers below it. */
  DefineLoyaltyListWidth(headerHeight: number): number {
    return state.app_content_height - headerHeight
  },
}

type ButtonPlace = PageOptions | { container: Panel }

function buttonsOf(place: ButtonPlace): Panel | undefined {
  return 'container' in place ? place.container : HtmlHelper.GetDockedButtonsBox(place)
}

function pageOf({ isMain, title, panel }: PageOptions): Panel | undefined {
  if (panel || !isMain) return panel || undefined
  return state.mainApp?.items.find((card): card is Panel => card instanceof Panel && card.title === title)
}

function part(panel: Panel | undefined, position: number): Panel | undefined {
  const item = panel?.items[position]
  return item instanceof Panel ? item : undefined
}
