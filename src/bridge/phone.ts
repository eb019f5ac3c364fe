/**
 * The native shell around the player. A browser has none of this, and shells differ in the plugins they carry. The shell puts
 * `plugins` on the page before the player's scripts run, perhaps still empty: all is there from "deviceready" on.
 */
export interface Phone {
  device?: PhoneDevice
  plugins: PhonePlugins
  exitApp?(): void
}

export interface PhoneDevice {
  platform?: string
  /** Of the operating system, as dotted text. */
  version?: string
  uuid?: string
  model?: string
}

/** Each plugin as the shell calls it. Add those that a service needs. */
export interface PhonePlugins {
  statusBar?: { styleLightContent(): void; styleDefault(): void; show(): void }
  webAnalytics?: { startTracker(accountId: string): void }
  socialSharing?: SocialSharingPlugin
  appPermissions?: {
    checkPermissions(callback: (result: PermissionsResult) => void): void
    /** Opens the phone's settings page of the app. */
    openSettings(callback: (result: PermissionsResult) => void): void
  }
  signInWithApple?: {
    signin(
      options: { requestedScopes: number[] },
      success: (reply: AppleSignIn) => void,
      error: (reason: unknown) => void,
    ): void
  }
  /** `install` puts the child browser in place; only Android needs it. */
  inAppBrowser?: { install?(): void }
  childBrowser?: ChildBrowser
  camera?: {
    /** Takes a picture, or lets the user choose one. It comes as a JPEG in Base64. */
    getPicture(
      success: (picture: string) => void,
      error: (reason: unknown) => void,
      options: PictureOptions,
    ): void
  }
  files?: {
    /** Finds a file in the app's own folder, or makes it. */
    getFile(
      name: string,
      options: { create: boolean },
      success: (file: PhoneFile) => void,
      error: (reason: unknown) => void,
    ): void
  }
  /** Messages that the business sends. The player puts the listeners in, then calls `init`, at times anew. */
  push?: PushPlugin
  /** Notifications that the phone shows by itself where its user comes to a place or leaves it. */
  localNotifications?: LocalNotificationsPlugin
  /** Other events of the shell. The second function gets those that came before. */
  events?: {
    registerListener(name: string, listener: (event?: object) => void, late: (event?: object) => void): void
  }
  /** Reads a code with the camera. */
  scanner?: {
    scan(
      success: (result: { cancelled?: unknown; text?: string }) => void,
      error: (reason: unknown) => void,
      options?: ScannerOptions,
    ): void
  }
  /** Makes an entry at these times on the phone's clocks, such as "2024-03-05 18:00:00". */
  calendar?: { createEvent(title: string, location: string, notes: string, start: string, end: string): void }
  /** The phone's own composer: the user confirms the message there. */
  smsComposer?: SmsPlugin
  /** Sends without asking. */
  smsSender?: SmsPlugin
  /** The system's own message, with one button. */
  dialogs?: { alert(message: string, closed: () => void, title: string, button: string): void }
  /** Keeps the app going while another one is in front. */
  backgroundMode?: { enable(): void; disable(): void }
  /** Plays a video full screen. Only Android has it. */
  videoPlayer?: { show(url: string): void }
  /** Tells every `frequency` ms how the phone is moved. */
  accelerometer?: {
    watch(
      sample: (movement: { x: number; isUpdating?: boolean }) => void,
      error: (reason: unknown) => void,
      options: { frequency: number },
    ): void
  }
  /** Plays sound files. */
  media?: { create(url: string): SoundFile }
  contacts?: {
    /** Every contact that holds the text. */
    find(filter: string, success: (contacts: Contact[]) => void, error: (reason: unknown) => void): void
  }
  /** The payment sheet. A result with `userCancelled`, or none, means that the user has closed it. */
  BraintreePlugin?: {
    initialize(token: string, success: () => void, error: (reason: unknown) => void): void
    payWithPayPalCheckout: TakePayment
    payWithCreditCard: TakePayment
  }
}

type TakePayment = (
  options: object,
  result: (payment?: Record<string, unknown>) => void,
  error: (reason: unknown) => void,
) => void

export interface PushPlugin {
  /** Asks the user for permission, if need be, and then for a token. */
  init(options: { android: object; ios: object }): void
  onRegistration?(event?: { registrationId?: string }): void
  onNotification?(event: PushEvent): void
  onError?(reason: unknown): void
}

export interface PushEvent {
  /** `coldstart` when a tap on the notification has started the app; `extras` is what the business has sent. */
  additionalData?: { coldstart?: boolean; extras?: unknown }
}

export interface LocalNotificationsPlugin {
  cancelAll(): void
  schedule(notifications: PlaceNotification[]): void
  /** Takes the list as the builder's services send it. Android has this in place of the other two. */
  startMonitoringNotifications?(list: object): void
  onTrigger?(notification: { id: string | number }): void
  onClick?(notification: { id: string | number }): void
  /** The notification that has started the app. */
  launchDetails?: { id: string | number }
}

export interface PlaceNotification {
  id: string | number
  title: string
  text: string | undefined
  trigger: {
    type: 'location'
    /** Latitude and longitude. */
    center: [number, number]
    radius: number
    notifyOnEntry: boolean
    notifyOnExit: boolean
    /** Whether it comes only once. */
    single: boolean
  }
  /** Whether it also appears while the app is in front. */
  foreground: boolean
}

export interface SoundFile {
  play(): void
  stop(): void
  /** Gives back what the phone needs for it. */
  release(): void
}

export interface PictureOptions {
  source: 'camera' | 'library'
  /** Of the JPEG, in per cent. */
  quality: number
  /** The box in pixels that it must fit into. */
  width: number
  height: number
  /** Turns it upright. */
  correctOrientation: boolean
}

/** Only iOS takes them. */
export interface ScannerOptions {
  frontCamera: boolean
  flipButton: boolean
  torchButton: boolean
  /** Whether the torch is on at first. */
  torch: boolean
  history: boolean
  /** How long the result stays on show, in ms. */
  resultTime: number
  formats: 'QR_CODE'
  orientation: 'portrait'
  animations: boolean
  beep: boolean
}

export interface PhoneFile {
  readText(success: (text: string) => void, error: (reason: unknown) => void): void
  writeText(text: string, success: () => void, error: (reason: unknown) => void): void
  remove(success: () => void, error: (reason: unknown) => void): void
}

export interface SmsPlugin {
  /** Several numbers are separated by ",". The result is 0 cancelled, 1 sent, 2 failed, 3 not sent. */
  send(numbers: string, message: string, result: (code: number) => void): void
}

export interface Contact {
  name?: { formatted?: string } | null
  phoneNumbers?: { type: string; value: string }[] | null
}

/** Shows web pages over the app, within it or outside. */
export interface ChildBrowser {
  /** The options are those of the in-app browser, with the headers to send. */
  showWebPage(url: string, options: object): void
  close(options: object): void
  /** The player puts these in, to be told of each address reached and of the closing, by whomever. */
  onLocationChange?(url: string): void
  onClose?(): void
}

/** Name and address come only when the user signs in to this app for the first time. */
export interface AppleSignIn {
  user: string
  email?: string
  fullName?: { givenName?: string; familyName?: string }
  authorizationCode?: string
  identityToken?: string
}

export type Files = string | string[] | null

export interface SocialSharingPlugin {
  share(message: string | null, title: string | null, files: Files, link: string | null): void
  shareViaTwitter: ShareOnNetwork
  shareViaFacebook: ShareOnNetwork
  shareViaSMS(text: string, recipient: string | null): void
}

type ShareOnNetwork = (
  message: string | null,
  files: Files,
  link: string | null,
  success: () => void,
  error: (message: string) => void,
) => void

/** Shells may leave out `success`. */
export interface PermissionsResult {
  success?: boolean
  hasPermission_location?: boolean
  hasPermission_push?: boolean
}

export type PhoneEvent = 'deviceready' | 'pause' | 'resume' | 'backbutton' | 'menubutton'

/** What the shell puts on the page before the player's scripts run. */
interface ShellPage {
  device?: PhoneDevice
  plugins?: PhonePlugins
  /** Room that the screen's edges take, in CSS pixels. */
  _safeAreas?: { top?: number; bottom?: number }
  navigator: { app?: { exitApp?(): void } }
}

const page = globalThis as unknown as ShellPage & Record<string, unknown>

/** The phone, or undefined in a browser. Ask at each call: parts of it appear late. */
export function phone(): Phone | undefined {
  const { device, plugins } = page
  if (!device && !plugins) return undefined
  return { device, plugins: plugins ?? {}, exitApp: () => page.navigator.app?.exitApp?.() }
}

/** Listens to the shell. It answers a listener that comes after "deviceready" at once. */
export function onPhone(event: PhoneEvent, handler: (event: Event) => void, capture = false): void {
  document.addEventListener(event, handler, capture)
}

export function safeAreas(): { top?: number; bottom?: number } {
  return page._safeAreas ?? {}
}

/** A list that the shell may fill at any time, also before the player's scripts run. Made when it is missing. */
export function shellQueue(name: string): unknown[] {
  if (!Array.isArray(page[name])) page[name] = []
  return page[name] as unknown[]
}
