import type { Feature } from '../core/feature.ts'
import { publish } from '../core/publish.ts'
import { messageCentre } from './messageCentre.ts'
import './messages.css'
import { MessageScreen } from './messageScreen.ts'

export const feature: Feature = {
  publish: () => publish(messageCentre),
  tabTypes: {
    messageCentre: {
      bar: (tab) => messageCentre.createMessageCentre(tab, tab.name, tab.label),
      list: (tab) => messageCentre.showMoreMessageCentre(tab, tab.label),
      buttons: (_tab, card) => MessageScreen.ofCard(card)?.buttons,
    },
  },
  onUserChange: ({ hasLeft }) => MessageScreen.followUser(hasLeft),
  calls: {
    messageCentre_addMessage: (options) => messageCentre.messageCentre_addMessage(options),
    isMessageCentreVisible: () => messageCentre.isMessageCentreVisible(),
    goMessageCentre: () => messageCentre.goMessageCentre(),
  },
}
