import { html } from 'lit-html'
import { phone, type SocialSharingPlugin } from '../bridge/phone.ts'
import type { ShareOptions } from '../core/areas/webPages.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { Component, Panel, type Item } from '../screen/index.ts'
import { alerts } from '../ui/alerts.ts'
import { webPageOf } from '../ui/links.ts'
import { localiseText } from '../ui/localiseText.ts'
import { browser } from './browser.ts'

export type { ShareOptions }

type Contents = { [name in keyof ShareOptions]-?: Exclude<ShareOptions[name], undefined> }

function getContents(given: ShareOptions = {}): Contents {
  // Services write false, too, for an address that is missing.
  const link = String(given.shareLink || state.json_AboutInfo?.native_share_url || '').trim()
  return {
    shareMessage: given.shareMessage ?? null,
    shareTitle: given.shareTitle ?? null,
    fileOrFileArray: given.fileOrFileArray ?? null,
    // Owners write "www.example.com", too: a browser would share a page of that name beside the player.
    shareLink: link ? (webPageOf(link) ?? link) : null,
  }
}

/** Sharing without the native shell: the browser's own sheet or a small dialog, and the networks' share pages. */
export class SocialSharing {
  dialog: Panel | undefined

  getContents(options?: ShareOptions): Contents {
    return getContents(options)
  }

  share(options?: ShareOptions): void {
    const { shareMessage, shareLink } = this.getContents(options)
    if (!('share' in navigator)) return this.showDialog(options)
    const data: ShareData = { title: document.title }
    if (shareMessage) data.text = shareMessage
    if (shareLink) data.url = shareLink
    // Refused or called off: nothing to do.
    navigator.share(data).catch(() => {})
  }

  shareViaTwitter(options?: ShareOptions): void {
    const { shareMessage, shareLink } = this.getContents(options)
    const url = `${settings.twitterTweetPageURL}?${query({ url: shareLink, text: shareMessage })}`
    browser.open({ url, mode: '_external', external_page_prompt: false })
  }

  shareViaFacebook(options?: ShareOptions): void {
    const { shareMessage, shareTitle, shareLink } = this.getContents(options)
    const values = { u: shareLink, title: shareTitle, description: shareMessage }
    browser.open({
      url: `${settings.facebookSharePageURL}?${query(values)}`,
      mode: '_external',
      external_page_prompt: platformInfo.isDeviceOs(platformInfo.IOS),
    })
  }

  shareViaSMS(options?: ShareOptions): void {
    browser.open({ url: this.smsAddress(options), mode: '_external', external_page_prompt: false })
  }

  smsAddress(options?: ShareOptions): string {
    const start = platformInfo.isDeviceOs(platformInfo.IOS) ? 'sms:&body=' : 'sms:?body='
    return start + encode(this.getContents(options).shareMessage ?? '')
  }

  emailAddress(options?: ShareOptions): string {
    const { shareTitle, shareMessage } = this.getContents(options)
    return `mailto:?${query({ subject: shareTitle, body: shareMessage })}`
  }

  private showDialog(options?: ShareOptions): void {
    const close = () => void dialog.hide()
    const button = (name: string, text: string, share?: () => void): Item => ({
      xtype: 'button',
      cls: share ? 'shareButton' : 'cancelButton',
      html: share && html`<span class="icon ${name}"></span>`,
      text,
      handler: () => {
        // First: sharing may ask something, and the page has one mask.
        close()
        share?.()
      },
    })
    const link = (name: string, text: string, url: string): Item => {
      const content = html`<a class="x-button" href=${url} target="_blank" rel="noopener"
        ><span class="icon ${name}"></span>${text}</a
      >`
      const item = new Component({ cls: 'shareButton', content })
      // The browser follows the link first.
      item.el.addEventListener('click', () => setTimeout(close))
      return item
    }
    const text = (name: string) =>
      localiseText.getText(`alert-social-share|button|${name}`, { case: 'title' })

    const dialog = new Panel({
      cls: 'webappShareDialog vl-panel-floating',
      label: localiseText.getText('tab-about|button|share', { case: 'title' }),
      floating: true,
      modal: true,
      destroyOnHide: true,
      width: 280,
      layout: 'vbox',
      bodyStyle: 'align-items: center',
      items: [
        button('twitter', 'Twitter', () => this.shareViaTwitter(options)),
        button('facebook', 'Facebook', () => this.shareViaFacebook(options)),
        link('sms', text('SMS'), this.smsAddress(options)),
        link('email', text('email'), this.emailAddress(options)),
        button('cancel', text('cancel')),
      ],
    })
    this.dialog = shareNames.dialog = dialog
    dialog.show()
  }
}

/** `share.socialShare(options)` opens the phone's share sheet; its members share in one particular way. */
export const share = {
  socialShare: Object.assign(
    (options?: ShareOptions): void => {
      const { shareMessage, shareTitle, fileOrFileArray, shareLink } = getContents(options)
      const plugin = sharingPlugin()
      if (plugin) plugin.share(shareMessage, shareTitle, fileOrFileArray, shareLink)
      else webSharing.socialSharing.share(options)
    },
    {
      getContents,

      shareViaTwitter: shareOn('Twitter'),
      shareViaFacebook: shareOn('Facebook'),

      shareViaSMS(options?: ShareOptions): void {
        const { shareMessage, shareLink } = getContents(options)
        const plugin = sharingPlugin()
        if (plugin) plugin.shareViaSMS([shareMessage, shareLink].filter(Boolean).join(' '), null)
        else webSharing.socialSharing.shareViaSMS(options)
      },
    },
  ),
}

export const webSharing = { SocialSharing, socialSharing: new SocialSharing() }

/** What content calls by name. */
export const shareNames = {
  dialog: undefined as Panel | undefined,

  launchSocialPopup(message?: string | ShareOptions | null): void {
    share.socialShare(message && typeof message === 'object' ? message : { shareMessage: message as string })
  },

  shareOnTwitter(shareMessage?: string): void {
    share.socialShare.shareViaTwitter({ shareMessage })
  },

  shareOnFacebook(shareMessage?: string): void {
    share.socialShare.shareViaFacebook({ shareMessage })
  },
}

function sharingPlugin(): SocialSharingPlugin | undefined {
  return platformInfo.isNative() ? phone()?.plugins.socialSharing : undefined
}

/** The callbacks are the native shell's: a browser doesn't say what became of a share. */
function shareOn(network: 'Twitter' | 'Facebook') {
  const name = `shareVia${network}` as const
  return (
    options?: ShareOptions,
    success?: () => void,
    error: (message: string) => void = () => appMissing(network),
  ): void => {
    const plugin = sharingPlugin()
    if (!plugin) return webSharing.socialSharing[name](options)
    const { shareMessage, fileOrFileArray, shareLink } = getContents(options)
    const failed = (message: string) => {
      if (message !== 'cancelled') error(message)
    }
    plugin[name](shareMessage, fileOrFileArray, shareLink, () => success?.(), failed)
  }
}

/** iOS says it itself. */
function appMissing(network: string): void {
  if (phone()?.device?.platform !== platformInfo.ANDROID) return
  alerts.alert('Unable to share', `Please check that the ${network} app is installed on your device.`)
}

/** Those of the values that there are, as parameters. */
function query(values: Record<string, string | null>): string {
  return Object.entries(values)
    .flatMap(([name, value]) => (value ? `${name}=${encode(value)}` : []))
    .join('&')
}

/** Only what would end a value, change it or get lost is encoded: the receivers take the rest as it is. */
function encode(value: string): string {
  return value.replace(/[%&#+\r\n]/g, encodeURIComponent)
}
