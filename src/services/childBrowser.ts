import { html } from 'lit-html'
import type { ChildBrowser as ShellBrowser } from '../bridge/phone.ts'
import { leave } from '../core/leave.ts'
import { settings } from '../core/settings.ts'
import { isSideNavigation } from '../core/state.ts'
import { Component, Panel, Toolbar } from '../screen/index.ts'
import { messageBox } from '../screen/messageBox.ts'
import { browser, type BrowserOpenOptions } from './browser.ts'

/** Shows web pages where there is no native shell. Its members are named like those of the shell's browser. */
export class ChildBrowser implements ShellBrowser {
  overlay_panel: Panel | null = null

  showWebPage(url: string, { mode, tabbar_height = 0 }: BrowserOpenOptions): void {
    if (mode === '_inline') return
    if (mode === '_replace') leave.go(url)
    else if (mode === '_overlay')
      openOverlay(url, isSideNavigation() ? settings.default_tabbar_margin : tabbar_height)
    else leave.open(url)
  }

  close(): void {
    this.overlay_panel?.destroy()
  }

  _onLocationChange(url: string): void {
    browser.onLocationChange(url)
  }

  _onClose(): void {
    browser.onClose()
    browser.closeCallback()
    browser.closeCallback = () => {
      browser.isOpen = false
    }
    browser.isOpen = false
  }

  _onOpenExternal(): void {}
  jsExec(_script: string): void {}
}

export const childbrowser = new ChildBrowser()

function openOverlay(url: string, barHeight: number): void {
  const done = () => panel.destroy()
  let isWorking = () => false
  const leave = () => {
    if (!isWorking()) done()
    else {
      messageBox.confirm('Leave This Page?', 'What you have entered on it will be lost.', (answer) => {
        if (answer === 'yes') done()
      })
    }
  }
  const content = new Component({
    cls: 'webapp_webview_overlay_panel',
    content: html`<iframe src=${url} title="Web page"></iframe>`,
  })
  const bar = new Toolbar({
    dock: 'bottom',
    cls: 'webapp_overlay_webview_toolbar',
    height: barHeight || settings.default_tabbar_margin,
    hidden: !barHeight,
    items: [
      { xtype: 'spacer' },
      { xtype: 'button', id: 'webapp_overlay_webview_done_btn', text: 'Done', handler: leave },
    ],
  })
  const panel = new Panel({
    cls: 'webapp_webview_overlay',
    floating: true,
    modal: true,
    hideOnMaskTap: false,
    layout: 'fit',
    label: 'Web page',
    items: [content],
    dockedItems: [bar],
  })
  if (!barHeight) isWorking = showWhereLost(bar, content)
  // The phone's back key presses Escape, too.
  panel.el.addEventListener('keydown', ({ key }) => {
    if (key === 'Escape') done()
  })
  panel.on('destroy', () => {
    // Another page has taken its place, and the hooks are that one's.
    if (childbrowser.overlay_panel !== panel) return
    childbrowser._onClose()
    // A hook may have opened the next page.
    if (childbrowser.overlay_panel === panel) childbrowser.overlay_panel = null
  })
  const before = childbrowser.overlay_panel
  childbrowser.overlay_panel = panel
  before?.destroy()
  panel.show()
}

/** How long a page that has loaded may take to say where it is, and how long one may stay without another way out. In ms. */
const reportTime = 1000
const longestStay = 20_000
/** How long the first page may take to load. Safari says nothing of one that can't be loaded. In ms. */
const longestLoad = 6000

/**
 * Without a bar, the pages themselves lead back to the app. One that doesn't say where it is may be the browser's own, about
 * a lost connection: then the bar comes. Not every browser tells that it has loaded that one.
 * The result says whether the page on show works.
 */
function showWhereLost(bar: Toolbar, { el }: Component): () => boolean {
  const frame = el.querySelector('iframe')
  let last: unknown
  let hasReported = false
  let isLost = false
  let timer: ReturnType<typeof setTimeout> | undefined
  const showIn = (time: number) => {
    clearTimeout(timer)
    timer = setTimeout(() => bar.show(), time)
  }
  const report = ({ source, data }: MessageEvent) => {
    const { url } = (data ?? {}) as { url?: unknown }
    const page = typeof url === 'string' && url.split('#')[0]
    if (source !== frame?.contentWindow || !page || page === last) return
    last = page
    // After the load of its page, it isn't the word of the next one.
    hasReported = !isLost
    isLost = false
    bar.hide()
    showIn(longestStay)
  }
  window.addEventListener('message', report)
  showIn(longestLoad)
  bar.on('destroy', () => {
    clearTimeout(timer)
    window.removeEventListener('message', report)
  })
  frame?.addEventListener('load', () => {
    if (!hasReported) showIn(reportTime)
    isLost = !hasReported
    hasReported = false
  })
  return () => last !== undefined && !isLost
}
