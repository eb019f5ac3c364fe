import { html } from 'lit-html'
import type { Panel } from '../screen/index.ts'
import { Analytics } from '../services/analytics.ts'
import { openTabScreen } from '../shell/tabScreen.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import { cardScreen } from './cardScreen.ts'
import { LoyaltyCardModel } from './models.ts'
import { VoucherList, voucherRow, type VoucherKind, type VoucherListOptions } from './voucherList.ts'

const cards: VoucherKind<LoyaltyCardModel> = {
  tabType: 'loyaltyCard',
  word: 'LoyaltyCards',
  cls: 'loyalty-cards-page mast-list-page',
  service: 'loyaltycardData.php',
  member: 'loyaltyCards',
  emptyText: 'No Loyalty Cards Available',
  errorText: () => 'An error occured when loading the loyalty cards.',
  read: (given) => new LoyaltyCardModel(given),
  row: (card) =>
    voucherRow(card, {
      title: html`<div class="voucher_row_title">
        <span class="voucher_name">${ownerHtml(card.name)}</span>
        <span>${card.stampsEarned} / ${card.stamps}</span>
      </div>`,
      note: card.isReadyForRedeem() && 'Ready to redeem!',
    }),
  track: ({ name, id }) => Analytics.trackLoyaltyCardView(name, id),
  open: (title, card, options) => cardScreen.open(title, card, options),
  build: (title, card, options) => new cardScreen.LoyaltyCardWidget(title, card, options),
}

class LoyaltyCardsWidget extends VoucherList<LoyaltyCardModel> {
  constructor(title: string, options: VoucherListOptions) {
    super(cards, title, options)
  }
}

export const cardList = {
  LoyaltyCardsWidget,

  open(title: string, options: VoucherListOptions): Panel {
    return openTabScreen(new cardList.LoyaltyCardsWidget(title, options), { show: false, ...options })
  },
}
