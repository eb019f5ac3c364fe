/**
 * What a deployment or a build fixes. `settings.js`, an ordinary script loaded before the bundle, may set
 * `globalThis.playerSettings` to a record with any of these; the rest keep the values below.
 */
export interface Settings {
  /** Base of the builder's service endpoints; ends with "services/". */
  serviceURL: string
  /** Base of the newer endpoints under "api/" and of the previews: the root of the same host. */
  serviceURL2: string
  /** Base of the live-patch lists. */
  patchURL: string
  /** Bases of the shop's catalogue feeds. */
  shopping_url: string
  shopping_url_ext: string
  /** Where the pictures of its offers are when the service doesn't say it. */
  shopping_listing_base_url: string
  /** Products that a list loads at once. */
  pagesize_shopping: number
  /** The app being played. A preview may change it while the player runs; the local store moves with it. */
  appcode: string
  /** Where the app definition comes from: -1 online only, 0 online, else packaged, 1 packaged only. */
  useLocalJSON: -1 | 0 | 1
  IS_PREVIEW_APP: boolean
  IS_SCREENSHOTS_APP: boolean
  /** A run outside the native shell counts as the builder's preview simulator. */
  SIM_browser: boolean
  app_hasAds: boolean
  /** Ed25519 key (hexadecimal) that live patches are signed for. Empty: no patch is ever accepted. */
  patchPublicKey: string
  /** Origins whose window messages are obeyed. */
  previewOrigins: string[]
  neutralBannerURL: string
  /** Host of the pages that open another app in the preview player. */
  previewLinkDomain: string
  /** The service that finds the position of a postcode. */
  geocodingServiceURL: string
  /** The first part of addresses that open an app in the preview player, and of those that show a message. */
  previewCommandName: string
  alertCommandName: string
  /** The builder's number at the push service of Android. */
  pushSenderId: string
  /** Viewer pages for documents that a web view can't show; they get the document's address as `url`. */
  pdfViewerURL: string
  documentViewerURL: string
  /** What stands in place of the access token after a login without a password; the server knows these texts. */
  legacyLimitedSessionMarker: string
  facebookLimitedSessionMarker: string
  externalLimitedSessionMarker: string
  crmLimitedSessionMarker: string
  /** Host of the map service's pages. */
  mapServiceHost: string
  /** Pictures that maps are made of, by zoom, column and row. */
  mapTileURL: string
  /** Whom the map names as the source of its pictures. */
  mapAttribution: string
  /** The service that draws a map as one picture. */
  mapPictureURL: string
  /** PayPal's page where web users pay. */
  paypalCheckoutURL: string
  /** Pages of the social networks that share a text or link. */
  twitterTweetPageURL: string
  facebookSharePageURL: string
  /** Facebook's script for web pages. Empty: none is loaded. */
  facebookKitURL: string
  /** Where Facebook sends a user who has logged in. */
  facebookLoginSuccessURL: string
  /** Pictures of Facebook's pages are here, by the page's id. */
  facebookPictureURL: string
  /** Profiles on Twitter's web site, by screen name, and its programming interface. */
  twitterWebURL: string
  twitterApiURL: string
  /** Hosts of YouTube's pages, of its short links, and of the pictures of its videos. */
  youtubeHost: string
  youtubeShortHost: string
  youtubeThumbnailHost: string
  /** The fitness service of the training and food-diary tabs. Users' passwords go there: always "https". */
  fitnessTracker_url: string
  /** The analytics service of the chart tabs: always "https". */
  analytics_base_url: string
  /** How long its answers may take, in ms. */
  chat_timeout: number
  /** The web domain of the Live365 stations, and the service that says what they play. */
  live365Domain: string
  live365ApiURL: string
  DEBUG_LOYALTY_MOD: boolean
  DEBUG_LOYALTY_CHECKIN_POS: unknown
  DEBUG_LOYALTY_SCAN_TEXT: unknown
  Limit_MenuItem_OnePage: number
  limit_PrevOrders: number
  default_tabbar_margin: number
  ios_safe_area_margin: number
  more_tab_icon_path: string
}

declare global {
  /** Set by settings.js. */
  var playerSettings: Partial<Settings> | undefined
}

const builtIn: Settings = {
  serviceURL: 'https://service.player.example/services/',
  serviceURL2: 'https://service.player.example/',
  patchURL: 'https://patches.player.example/services/patch/',
  shopping_url: '',
  shopping_url_ext: '.php',
  shopping_listing_base_url: 'https://service.player.example/shop/images/',
  pagesize_shopping: 20,
  appcode: 'trelvosk',
  useLocalJSON: -1,
  IS_PREVIEW_APP: false,
  IS_SCREENSHOTS_APP: false,
  SIM_browser: false,
  app_hasAds: false,
  patchPublicKey: '',
  previewOrigins: [],
  neutralBannerURL: 'https://service.player.example/app/images/banner_blank.png',
  previewLinkDomain: 'preview.player.example',
  geocodingServiceURL: 'https://maps.player.example/maps/api/geocode/json',
  previewCommandName: 'preview.player.example',
  alertCommandName: 'alert.player.example',
  pushSenderId: '',
  pdfViewerURL: 'https://service.player.example/services/viewers/pdf/pdfViewer.php',
  documentViewerURL: 'https://documents.player.example/viewer',
  mapServiceHost: 'maps.player.example',
  mapTileURL: 'https://tile.openstreetmap.org/{z}/{x}/{y}.png',
  mapAttribution: '© OpenStreetMap contributors',
  mapPictureURL: 'https://maps.player.example/staticmap',
  paypalCheckoutURL: 'https://www.paypal.com/cgi-bin/webscr',
  legacyLimitedSessionMarker: 'legacy_limited_session',
  facebookLimitedSessionMarker: 'facebook_limited_session',
  externalLimitedSessionMarker: 'external_limited_session',
  crmLimitedSessionMarker: 'crm_limited_session',
  twitterTweetPageURL: 'https://twitter.com/intent/tweet',
  facebookSharePageURL: 'https://www.facebook.com/sharer.php',
  facebookKitURL: 'https://connect.facebook.net/en_US/sdk.js',
  facebookLoginSuccessURL: 'https://www.facebook.com/connect/login_success.html',
  facebookPictureURL: 'https://graph.facebook.com/',
  twitterWebURL: 'https://twitter.com/',
  twitterApiURL: 'https://api.twitter.com/',
  youtubeHost: 'youtube.com',
  youtubeShortHost: 'youtu.be',
  youtubeThumbnailHost: 'https://img.youtube.com',
  fitnessTracker_url: 'https://fitness.player.example/',
  analytics_base_url: 'https://analytics.player.example/mobileApp/',
  chat_timeout: 15_000,
  live365Domain: 'live365.com',
  live365ApiURL: 'https://api.live365.com',
  DEBUG_LOYALTY_MOD: false,
  DEBUG_LOYALTY_CHECKIN_POS: false,
  DEBUG_LOYALTY_SCAN_TEXT: false,
  Limit_MenuItem_OnePage: 10,
  limit_PrevOrders: 10,
  default_tabbar_margin: 58,
  ios_safe_area_margin: 20,
  more_tab_icon_path: 'icons/more.png',
}

export const settings: Settings = { ...builtIn, ...globalThis.playerSettings }
settings.shopping_url ||= settings.serviceURL

/** The app that this build is for, also while a preview plays another one. */
export const ownAppcode = settings.appcode
