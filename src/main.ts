import './screen/screen.css'
import './ui/ui.css'
import './shell/shell.css'
import { appStatusReactor } from './core/appStatus.ts'
import { startDevice } from './core/device.ts'
import { publishNames as publishCore } from './core/names.ts'
import { platformInfo } from './core/platformInfo.ts'
import { publishNamespace } from './core/publish.ts'
import { registry } from './core/registry.ts'
import { hasSavedCopy } from './core/savedCopies.ts'
import { startLimit } from './core/startLimit.ts'
import { AppcodeCache, crmIntegrationCache } from './core/serverCaches.ts'
import { measureWindow } from './core/state.ts'
import { features } from './features.ts'
import { markPressedButtons } from './screen/button.ts'
import { writeThroughTranslation } from './screen/translation.ts'
import { publishNames as publishServices } from './services/names.ts'
import { backButton } from './shell/backButton.ts'
import { tabStyles } from './shell/appearance/tabStyles.ts'
import { publishNames as publishShell } from './shell/names.ts'
import { orientation } from './shell/orientation.ts'
import { patch } from './start/patches.ts'
import { publishNames as publishStart } from './start/names.ts'
import { startSetup } from './start/setup.ts'
import { startAlerts } from './ui/alerts.ts'
import { globalLocalisations } from './ui/globalLocalisations.ts'
import { imageMask } from './ui/imageMask.ts'
import { publishNames as publishUi } from './ui/names.ts'

// Names on the page, for patches, content and the native shell.
publishNamespace()
publishCore()
publishUi()
publishServices()
publishShell()
publishStart()

startLimit.begin()

// Parts that listen from the first moment on.
platformInfo.markPage()
measureWindow()
startDevice()
appStatusReactor.start()
appStatusReactor.on('state_updated_active', (event, data) => void AppcodeCache.onAppActive(event, data))
markPressedButtons()
writeThroughTranslation()
globalLocalisations.start()
tabStyles.maskTabbarIcons()
startAlerts()
imageMask.apply()
backButton.start()
orientation.bindEvents()

// Requests that nobody waits for yet.
registry.use(features)
void crmIntegrationCache.load()
// A new phone draws its first screen before it has the code that only taps need.
void (hasSavedCopy('tabs') ? registry.loadCommon() : registry.loadFirst())
// Many apps wait for it once they know their tabs.
void import('./startData.ts').catch(() => {})

// A patch may replace anything above before its first use.
void patch.run(() => registry.loadEverything(startLimit.left())).then(startSetup)
