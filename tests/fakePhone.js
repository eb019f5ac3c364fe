/**
 * Stands in for the native shell: run it in the page before the player's scripts. `fakePhoneDevice` may hold other
 * device information. Plugin calls are listed in `fakePhone.calls`; a test fires the shell's events with
 * `fakePhone.fire('pause')`.
 */
{
  const android = /android/i.test(navigator.userAgent)
  const calls = []
  const record =
    (name) =>
    (...values) => {
      calls.push([name, ...values])
    }
  let ready = false

  // Like the shell, answer those who ask for "deviceready" after it has passed.
  const listen = document.addEventListener.bind(document)
  document.addEventListener = (name, handler, options) => {
    listen(name, handler, options)
    if (name === 'deviceready' && ready) setTimeout(() => handler(new Event(name)))
  }

  globalThis.device = {
    platform: android ? 'Android' : 'iOS',
    version: android ? '13' : '16.4',
    uuid: 'fake-phone',
    model: 'Test phone',
    ...globalThis.fakePhoneDevice,
  }
  globalThis.plugins = {
    statusBar: {
      styleLightContent: record('statusBar.styleLightContent'),
      styleDefault: record('statusBar.styleDefault'),
      show: record('statusBar.show'),
    },
    webAnalytics: { startTracker: record('webAnalytics.startTracker') },
    socialSharing: Object.fromEntries(
      ['share', 'shareViaTwitter', 'shareViaFacebook', 'shareViaSMS'].map((name) => [
        name,
        record(`socialSharing.${name}`),
      ]),
    ),
    appPermissions: {
      checkPermissions: (callback) => callback({ hasPermission_location: true, hasPermission_push: true }),
      openSettings: record('appPermissions.openSettings'),
    },
    inAppBrowser: { install: record('inAppBrowser.install') },
    // A test reports what the page does: `plugins.childBrowser.onLocationChange(url)`.
    childBrowser: {
      showWebPage: record('childBrowser.showWebPage'),
      close(options) {
        calls.push(['childBrowser.close', options])
        this.onClose?.()
      },
    },
  }
  navigator.app = { exitApp: record('exitApp') }

  globalThis.fakePhone = {
    calls,
    fire(name) {
      if (name === 'deviceready') ready = true
      document.dispatchEvent(new Event(name, { cancelable: true }))
    },
  }
  addEventListener('load', () => globalThis.fakePhone.fire('deviceready'))
}
