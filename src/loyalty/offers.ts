import { html, nothing, type TemplateResult } from 'lit-html'
import { state } from '../core/state.ts'
import { stringTools } from '../core/tools/string.ts'
import { Button, List, type Panel } from '../screen/index.ts'
import { Analytics } from '../services/analytics.ts'
import { openPage } from '../shell/page.ts'
import { button } from '../ui/button.ts'
import { cssUrl } from '../ui/cssUrl.ts'
import { localTime } from '../ui/localTime.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import type { LoyaltyTotals } from './amounts.ts'
import { loyaltyStore, type LoyaltyOffer } from './loyaltyStore.ts'
import { redeemChecks } from './redeemChecks.ts'
import type { LoyaltyScheme } from './scheme.ts'
import { wording } from './wording.ts'

/** How long an offer's page stays below the form that slides in over it, in ms. */
const comingTime = 500

export function offerList(scheme: LoyaltyScheme): List<LoyaltyOffer> {
  return new List<LoyaltyOffer>({
    cls: 'loyalty_offers',
    flex: 1,
    scroll: true,
    store: scheme.offers,
    row: offerRow,
    onTap: (offer) => {
      Analytics.trackLoyaltyOfferView(offer.name ?? '', offer.offer_id ?? '')
      scheme.openOffer(offer, loyaltyStore.totals(scheme.getTab().tab_id))
    },
    onPull: (done) => void scheme.update().then(done),
  })
}

export function openOffer(scheme: LoyaltyScheme, offer: LoyaltyOffer, totals: LoyaltyTotals): Panel {
  const redeem = () => {
    // It may have another price by now.
    const staff = scheme.offers.all().find(({ offer_id: id }) => id && id === offer.offer_id) ?? offer
    const { points, checkins, qrscans } = staff
    scheme.openRedeemForm({ staff, points, checkins, qrscans })
    setTimeout(() => page.hide(), comingTime)
  }
  const redeemButton = new Button(
    button.createConfig({
      id: `redeem-offer-${offer.offer_id}`,
      cls: 'loyalty_redeem',
      text: 'Redeem',
      handler: redeem,
    }),
  )
  const tab = scheme.getTab()
  const page = openPage({
    tab,
    title: tab.label,
    cls: 'loyalty_offer_page',
    items: [
      { xtype: 'component', content: offerContent(offer) },
      ...(redeemChecks.isCovered(offer, totals) ? [redeemButton] : []),
      { xtype: 'component', cls: 'loyalty_expiry', content: `Expires: ${expiryOf(offer)}` },
    ],
  })
  state.global_loyalty_in_app = page
  return page
}

function offerRow(offer: LoyaltyOffer): TemplateResult {
  const { name, icon, canBeReemed } = offer
  return html`<div class="loyalty_offer">
    <div class="loyalty_offer_head">
      <span class="loyalty_offer_name">${name}</span>
      <span class="loyalty_offer_price">${wording.amounts(offer)}</span>
    </div>
    <div class="loyalty_offer_banner ${icon ? 'loyalty_picture' : ''}" style=${picture(icon)}>
      <span class="loyalty_offer_label ${canBeReemed ? '' : 'too_dear'}">Redeem</span>
    </div>
  </div>`
}

function offerContent(offer: LoyaltyOffer): TemplateResult {
  const { name, icon, description } = offer
  const price = stringTools.toTitleCase(wording.amounts(offer, '', '', '0 points').trim())
  return html`<div class="loyalty_offer">
      ${icon ? html`<div class="loyalty_picture" style=${picture(icon)}></div>` : nothing}
      <h1 class="loyalty_offer_head">
        <span>${ownerHtml(name)}</span>
        <span class="loyalty_offer_price">${price}</span>
      </h1>
    </div>
    ${description ? html`<div class="loyalty_description">${ownerHtml(description)}</div>` : nothing}`
}

function picture(icon: string | undefined): string {
  return icon ? `background-image: ${cssUrl(icon)}` : ''
}

/** "31/12/2026 23:59:59", as the country writes it. Databases write "0000-00-00" where there is none. */
function expiryOf({ expiry }: LoyaltyOffer): string {
  if (!expiry || String(expiry).startsWith('0000')) return 'On going'
  return localTime.getTimeByCountry(expiry, 'DD/MM/YYYY HH:mm:ss') || expiry
}
