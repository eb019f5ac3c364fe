import { html } from 'lit-html'
import type { ChildBrowser as ShellBrowser } from '../bridge/phone.ts'
import { leave } from '../core/leave.ts'
import { settings } from '../core/settings.ts'
import { isSideNavigation } from '../core/state.ts'
import { Panel } from '../screen/index.ts'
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
  const panel = new Panel({
    cls: 'webapp_webview_overlay',
    floating: true,
    modal: true,
    hideOnMaskTap: false,
    layout: 'fit',
    label: 'Web page',
    items: [
      {
        xtype: 'component',
        cls: 'webapp_webview_overlay_panel',
        content: html`<iframe src=${url} title="Web page"></iframe>`,
      },
    ],
    dockedItems: barHeight
      ? [
          {
            xtype: 'toolbar',
            dock: 'bottom',
            cls: 'webapp_overlay_webview_toolbar',
            height: barHeight,
            items: [
              { xtype: 'spacer' },
              { xtype: 'button', id: 'webapp_overlay_webview_done_btn', text: 'Done', handler: done },
            ],
          },
        ]
      : [],
  })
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
