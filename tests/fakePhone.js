/**
 * Stands in for the native shell: run it in the page before the player's scripts. It is the phone that the browser's
 * name says, and no kinder than a real one: it is ready half a second after the page, and has neither an identity nor
 * plugins until then. Its plugins answer a moment after the call, and it tells late that a page has closed. `player.sleep`
 * puts it in a pocket.
 *
 * `fakePhoneDevice` may hold other device information. Plugin calls are listed in `fakePhone.calls`; a test fires the
 * shell's events with `fakePhone.fire('pause')`.
 *
 * `fakePhone.add` gives the phone more plugins, or more functions to those it has. Write null where it is enough to
 * know of the call:
 *
 *     fakePhone.add({ scanner: { scan: (done) => done({ text: '42' }), stop: null } })
 */
{
  /** In ms. */
  const [startTime, answerTime, closingTime] = [500, 30, 800]
  const android = /android/i.test(navigator.userAgent)
  const calls = []
  const plugins = {}
  let ready = false

  // Like the shell, answer those who ask for "deviceready" after it has passed.
  const listen = document.addEventListener.bind(document)
  document.addEventListener = (name, handler, options) => {
    listen(name, handler, options)
    if (name === 'deviceready' && ready) setTimeout(() => handler(new Event(name)))
  }

  /** A plugin as its own functions see it: what the player has put in hears of things later. */
  const fromInside = (plugin) =>
    new Proxy(plugin, {
      get(members, name) {
        if (!/^on[A-Z]/.test(name)) return members[name]
        return (event) =>
          setTimeout(() => members[name]?.(event), name === 'onClose' ? closingTime : answerTime)
      },
    })

  const later = (value) =>
    typeof value === 'function' ? (...answer) => setTimeout(() => value(...answer), answerTime) : value

  function recorded(name, answer) {
    return function (...values) {
      calls.push([name, ...values])
      return answer?.apply(this && fromInside(this), values.map(later))
    }
  }

  globalThis.fakePhone = {
    calls,
    add(more) {
      for (const [name, members] of Object.entries(more)) {
        const plugin = (plugins[name] ??= {})
        for (const [member, value] of Object.entries(members)) {
          const isCall = value === null || typeof value === 'function'
          plugin[member] = isCall ? recorded(`${name}.${member}`, value) : value
        }
      }
    },
    fire(name) {
      document.dispatchEvent(new Event(name, { cancelable: true }))
    },
  }

  globalThis.plugins = {}
  navigator.app = { exitApp: recorded('exitApp') }
  globalThis.fakePhone.add({
    statusBar: { styleLightContent: null, styleDefault: null, show: null },
    webAnalytics: { startTracker: null },
    socialSharing: { share: null, shareViaTwitter: null, shareViaFacebook: null, shareViaSMS: null },
    appPermissions: {
      checkPermissions: (callback) => callback({ hasPermission_location: true, hasPermission_push: true }),
      openSettings: null,
    },
    inAppBrowser: { install: null },
    // A test reports what the page does: `plugins.childBrowser.onLocationChange(url)`.
    childBrowser: {
      showWebPage: null,
      close() {
        this.onClose()
      },
    },
  })
  addEventListener('load', () => {
    setTimeout(() => {
      ready = true
      globalThis.device = {
        platform: android ? 'Android' : 'iOS',
        version: android ? '13' : '16.4',
        uuid: 'fake-phone',
        model: 'Test phone',
        ...globalThis.fakePhoneDevice,
      }
      globalThis.plugins = plugins
      globalThis.fakePhone.fire('deviceready')
    }, startTime)
  })
}
