import { publish } from '../core/publish.ts'
import { addOlderNames, moveMembers, moveMethods } from '../core/publishedMethods.ts'
import { Earning, Replays } from './earning.ts'
import { loyaltyData } from './loyaltyData.ts'
import { loyaltyStore } from './loyaltyStore.ts'
import { loyaltyTab } from './loyaltyTab.ts'
import { messages } from './messages.ts'
import { pageParts } from './pageParts.ts'
import { redeemChecks } from './redeemChecks.ts'
import { LoyaltyScheme, schemeParts } from './scheme.ts'
import { sharing } from './sharing.ts'
import { tabUpdate } from './tabUpdate.ts'
import { UserPoints } from './userPoints.ts'
import { wording } from './wording.ts'

/** What patches and older code find of loyalty tabs on the page. */
export function publishNames(): void {
  publish(loyaltyData, [], { getJsonLoyaltyData: 'load' })
  publish(tabUpdate, [], { updateLoyalty: 'update' })
  publish(loyaltyTab, [], {
    CreateLoyaltyPanel: 'open',
    LoyaltyFacade: 'LoyaltyScheme',
    loyaltyFacades: 'schemes',
  })
  publish(schemeParts, [], { CommunicateHelper: 'Earning', CalcPointsHelper: 'UserPoints' })
  moveMethods(LoyaltyScheme, {
    GetTab: 'getTab',
    GetCalcPointsHelper: 'getUserPoints',
    GetCommunicateHelper: 'getEarning',
    GetRootPanel: 'getPage',
    SetRootPanel: 'setPage',
    SetCard: 'setCard',
    GetRootList: 'getOfferList',
    GetLoyaltyRootList: 'createOfferList',
    GetLoyaltyDetails: 'openOffer',
    GetReedemPanel: 'openRedeemForm',
    CheckInHandler: 'checkIn',
    ScanQRHandler: 'scan',
  })
  moveMethods(UserPoints, { GetUserPoints: 'read', RemovePoints: 'take' })
  moveMethods(Earning, { CheckInCommunicate: 'checkIn', ScanQRCommunicate: 'scan' })
  addOlderNames(Earning, { OfflineWoker: 'replays' })
  addOlderNames(Replays, { FuncArr: 'waiting' })
  moveMethods(Replays, { Init: 'begin', Start: 'send' })
  publishHelpers()
}

/** The objects in which patches look for the functions of loyalty tabs. */
function publishHelpers(): void {
  const LOYALTY_REPOSITORY = {}
  const FormatHelper = {}
  const HtmlHelper = {}
  const SecurityHelper = {}
  const SocialShareHelper = {}
  moveMembers(loyaltyStore, LOYALTY_REPOSITORY, {
    SaveGlobal: 'saveAll',
    GetAllGlobal: 'all',
    SaveLoyaltyTab: 'saveTab',
    GetLoyaltyTab: 'tab',
    GetUserPoints: 'totals',
    MinusUserPoints: 'takeFromTotals',
    GetOffers: 'offers',
    CanUseChackin: 'canCheckIn',
    CanUseQR: 'canScan',
    GetMessage: 'message',
    GetConditions: 'conditions',
    SavePointsForOflline: 'keepRedemption',
    LoadPointsForOflline: 'waitingRedemptions',
    RemovePointsForOflline: 'forgetRedemptions',
  })
  moveMembers(wording, FormatHelper, {
    GetPointSummaryHtml: 'points',
    GetForrmatedPoint: 'amounts',
    GetFormatedPointForShare: 'forShare',
    SuccessSpendedPointsMessage: 'spent',
    SuccessEarnedPointsMessage: 'earned',
    SuccessAddedPointsMessage: 'added',
  })
  moveMembers(redeemChecks, FormatHelper, { GetMarkRemeed: 'isCovered', CheckRedeemings: 'canBeSent' })
  moveMembers(redeemChecks, SecurityHelper, { ValidateConditions: 'isAllowed' })
  moveMembers(messages, HtmlHelper, { Alert: 'tell' })
  moveMembers(pageParts, FormatHelper, { UpdatePointsPanel: 'showPoints' })
  moveMembers(pageParts, HtmlHelper, {
    GetPointsDockedPanel: 'pointsHead',
    GetDockedButtonsHeader: 'invitation',
    GetDockedButtonsBox: 'ways',
    GetCheckInDockedButton: 'checkInButton',
    GetQRScanDockedButton: 'scanButton',
    GetDockedOfferListPanel: 'offerList',
    GetRootTabPanelTopPanel: 'titleBar',
    DefineLoyaltyListWidth: 'heightBelow',
  })
  moveMembers(sharing, SocialShareHelper, { canClick: 'canChoose', InitUI: 'offer', Post: 'post' })
  publish({ LOYALTY_REPOSITORY, FormatHelper, HtmlHelper, SecurityHelper, SocialShareHelper })
}
