import { html } from 'lit-html'
import { deviceId } from '../core/device.ts'
import { isRecord } from '../core/isRecord.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { jsonOf, patience, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { Turns } from '../core/turns.ts'
import { Button, CheckField, Component, Panel, type Item } from '../screen/index.ts'
import { addressSearch, type LookupError } from '../services/addressLookup.ts'
import { position } from '../services/position.ts'
import { userPreferences } from '../services/userPreferences.ts'
import { TabScreen, type TabScreenOptions } from '../shell/tabScreen.ts'
import { alerts } from '../ui/alerts.ts'
import { button } from '../ui/button.ts'
import { maskElement } from '../ui/mask.ts'

/** Groups of notifications. A set bit turns its group off. */
const groups = [
  { bit: 1, name: 'globalAnnouncementsCheckbox', label: 'Global Announcements' },
  { bit: 2, name: 'localAreaAnnouncementsCheckbox', label: 'Local Area Announcements' },
  { bit: 4, name: 'locationBasedNotificationsCheckbox', label: 'Location Based Notifications' },
]

type Part = 'push' | 'location'

const waiting = { msg: 'Please wait...', cls: 'preferences_wait' }

/** The user's settings: which notifications come, and whether the app may know where the phone is. */
export class PreferencesWidget extends TabScreen {
  /** The bits as last sent or received. */
  optOut = 0
  /** Those that the server has, as far as is known. */
  private savedOptOut = 0
  /** The server has answered: a change sent before that would undo the earlier ones. */
  private isKnown = false
  private readonly turns = new Turns()
  isLocationOn = userPreferences.wantsLocation()
  /** What is being loaded. */
  loading: Record<Part, boolean> = { push: false, location: false }

  private readonly switches = groups.map(({ bit, name, label }) => {
    const field = new CheckField({ name, itemId: name, label, toggle: true })
    return field.on('change', (_field: unknown, isOn: boolean) => void this.switched(bit, isOn))
  })
  private readonly groupTitle = new Component({ cls: 'preferences_group', content: 'Notification Types' })
  private readonly pushButton = settingsButton('Enable Push Notifications', () => openPhoneSettings())
  private readonly pushNotice = notice('Enable Push Notifications in your device settings.')
  private readonly locationButton = settingsButton('', () => this.locationTapped())
  private readonly locationNotice = notice('Enable Location Services in your device settings.')
  private readonly locationLine = new Component({
    cls: 'preferences_text userLocationMessage',
    content: 'No Location Information',
  })
  private readonly sections: Record<Part, Panel> = {
    push: section('Notification Settings', [
      this.groupTitle,
      ...this.switches,
      this.pushButton,
      this.pushNotice,
    ]),
    location: section('Location Services', [this.locationButton, this.locationNotice, this.locationLine]),
  }
  private readonly content = new Panel({
    cls: 'userPreferencesWidget x-light',
    scroll: true,
    items: [this.sections.push, this.sections.location, section('App Information', [appInformation()])],
    listeners: { render: () => this.update() },
  })
  /** The place where the phone is has no name, or there is no answer. */
  private hasNoAddress = false
  private readonly uncover: Partial<Record<Part, () => void>> = {}

  constructor(title: string, options: TabScreenOptions = {}) {
    super('preferences', 'preferencesWidget', title, options)
    this.arrange()
  }

  override body(): Item {
    return this.content
  }

  /** Takes over what was chosen in another one since. */
  goOnFrom(other: PreferencesWidget): void {
    if (other.isKnown) this.optOut = this.savedOptOut = other.optOut
    this.update()
  }

  /** Asks the server and the phone anew. */
  update(): void {
    void this.askServer('get')
    this.locate()
  }

  async askServer(action: 'get' | 'update'): Promise<void> {
    if (!platformInfo.hasFeature_push()) return
    this.cover(true, 'push')
    const sent = this.optOut
    const asked = this.turns.ask()
    const reply = await request(`${settings.serviceURL2}api/user/preferences.php`, {
      query: {
        a: action,
        appcode: settings.appcode,
        uuid: deviceId(),
        pushToken: state.device_token,
        notificationOptOut: sent,
      },
      fresh: true,
      timeout: patience,
    })
    this.cover(false, 'push')
    const answer = jsonOf(reply)
    this.isKnown ||= isRecord(answer)
    const isNews = this.turns.isNews(asked)
    if (action === 'update') {
      if (isRecord(answer)) this.optOut = this.savedOptOut = sent
      else {
        this.optOut = this.savedOptOut
        tellNotSaved()
      }
    } else if (!isNews) return
    this.takeAnswer(answer)
  }

  /** Takes in what the server holds. It also sends 0 when it knows nothing of this phone. */
  takeAnswer(reply: unknown): void {
    const bits = Number((reply as { notificationOptOut?: unknown } | null | undefined)?.notificationOptOut)
    if (bits) this.optOut = this.savedOptOut = bits
    this.showChoices()
  }

  locate(): void {
    this.cover(true, 'location')
    const done = (text: string, hasNoAddress = false) => {
      this.cover(false, 'location')
      this.locationLine.setContent(text)
      this.hasNoAddress = hasNoAddress
      this.showChoices()
    }
    const found = () => {
      if (!userPreferences.wantsLocation()) {
        done('Location Not Available')
        return
      }
      const lookup = new addressSearch.AddressLookup({
        success: () => {
          const address = lookup.getBestResult()?.formatted_address
          done(address ?? '', !address)
        },
        error: (error) => {
          done('', true)
          this.tellFailure(error)
        },
        timeout: patience,
      })
      lookup.searchByCoordinates(state.currentPosForDirectory ?? {})
    }
    position.getLocation(found, () => done('Error'))
  }

  showChoices(): void {
    groups.forEach(({ bit }, at) => this.switches[at]?.setValue((this.optOut & bit) === 0))
    this.arrange()
  }

  /** Shows what this phone can do. */
  arrange(): void {
    const hasPush = platformInfo.hasFeature_push()
    const hasToken = userPreferences.mayNotify()
    const isNative = platformInfo.isNative()
    this.sections.push.setHidden(!hasPush)
    for (const item of [this.groupTitle, ...this.switches]) item.setHidden(!hasToken)
    this.pushButton.setHidden(hasToken || !isNative)
    this.pushNotice.setHidden(hasToken || isNative)

    const isGranted = userPreferences.mayLocate()
    this.isLocationOn = userPreferences.wantsLocation() && isGranted
    this.labelLocationButton()
    this.locationButton.setHidden(!isGranted && !isNative)
    this.locationNotice.setHidden(isGranted || isNative)
    this.locationLine.setHidden(this.hasNoAddress || (!isGranted && !isNative))
  }

  /** Covers a part of the settings while it loads. The phone may take half a minute to find out where it is. */
  cover(isLoading: boolean, part: Part): void {
    this.loading[part] = isLoading
    this.uncover[part]?.()
    if (isLoading) this.uncover[part] = maskElement(this.sections[part], waiting)
  }

  private async switched(bit: number, isOn: boolean): Promise<void> {
    if (!this.isKnown) await this.askServer('get')
    if (!this.isKnown) {
      tellNotSaved()
      return
    }
    if (isOn) this.optOut &= ~bit
    else this.optOut |= bit
    await this.askServer('update')
  }

  private locationTapped(): void {
    if (!userPreferences.mayLocate()) {
      openPhoneSettings()
      return
    }
    this.isLocationOn = !this.isLocationOn
    userPreferences.setLocation(this.isLocationOn)
    this.labelLocationButton()
    this.locate()
  }

  private labelLocationButton(): void {
    this.locationButton.setText(`${this.isLocationOn ? 'Disable' : 'Enable'} Location Services`)
  }

  private tellFailure(error: LookupError): void {
    // Not every place has an address, and who has left the settings has not asked.
    const isNowhere = error === addressSearch.AddressLookup._errorInfo.ZERO_RESULTS
    if (!isNowhere && this.content.isVisible()) alerts.alertConnectionError(196)
  }
}

function section(title: string, items: Item[]): Panel {
  return new Panel({ items: [{ xtype: 'component', content: html`<h2>${title}</h2>` }, ...items] })
}

function settingsButton(text: string, handler: () => void): Button {
  return new Button(button.createConfig({ text, handler }))
}

function notice(text: string): Component {
  return new Component({ cls: 'preferences_text', content: text })
}

function tellNotSaved(): void {
  alerts.alertSorry('Your change could not be saved. Please try again later.')
}

function openPhoneSettings(): void {
  userPreferences.openPermissionSettings()
}

function appInformation(): Item {
  const os = platformInfo.getDeviceOS()
  const version = os && platformInfo.getDeviceOsVersion(os)
  const device = platformInfo.isNative()
    ? ['Device Type', `${platformInfo.getNativeOS()}${version ? ` - v${version}` : ''}`]
    : ['Browser Info', platformInfo.getBrowser()]
  const facts = [['Build Number', state.app.version], device]
  return {
    xtype: 'component',
    content: html`<dl>
      ${facts.map(
        ([name, value]) =>
          html`<dt>${name}</dt>
            <dd>${value}</dd>`,
      )}
    </dl>`,
  }
}
