import { spawnSync } from 'node:child_process'
import { accessSync, constants, existsSync, statSync, utimesSync } from 'node:fs'
import { delimiter, join } from 'node:path'

/** The project's folder. */
export const root = join(import.meta.dirname, '..')

/** Runs a program in the project's folder with its output on this console; tells whether it succeeded. */
export function run(program, parameters, env = {}) {
  const { status, error } = spawnSync(program, parameters, {
    cwd: root,
    stdio: 'inherit',
    env: { ...process.env, ...env },
  })
  if (error) console.error(error.message)
  return status === 0
}

/** Runs a tool that the project installed. */
export function runTool(file, parameters, env) {
  return run(process.execPath, [join(root, 'node_modules', file), ...parameters], env)
}

/** Installs the packages when they are missing or older than the lock file. */
export function installPackages() {
  const installed = join(root, 'node_modules/.package-lock.json')
  const wanted = statSync(join(root, 'package-lock.json')).mtimeMs
  if (existsSync(installed) && statSync(installed).mtimeMs >= wanted) return
  console.log('Installing the packages …')
  // "--no-save" leaves the lock file as it is.
  if (!run('npm', ['install', '--no-save', '--include=dev', '--loglevel=error'])) process.exit(1)
  if (existsSync(installed)) utimesSync(installed, new Date(), new Date())
}

/** Chromium without windows starts a page with a quarter of the work. */
const small = 'chromium-headless-shell'
const full = ['chromium', 'chromium-browser']

/** The browser for the tests: PLAYER_BROWSER, else Chromium on the PATH. */
export function findBrowser() {
  return process.env.PLAYER_BROWSER || findProgram(small) || full.map(findProgram).find(Boolean)
}

/** Finds the browser, and installs the small one where that is possible. Ends the process when there is none. */
export function installBrowser() {
  // Some systems have no small one. That is asked without a look into the network, which takes long.
  const isOffered = () => spawnSync('apt-cache', ['show', small]).status === 0
  if (!findBrowser() || (!process.env.PLAYER_BROWSER && !findProgram(small) && isOffered())) installChromium()
  const browser = findBrowser()
  if (browser) return browser
  console.error(
    'The tests need Chromium: install the package "chromium", or name a browser in the variable PLAYER_BROWSER.',
  )
  process.exit(1)
}

function installChromium() {
  if (!aptInstall(small) && !findBrowser()) aptInstall(full[0])
}

/** WebKit, the engine of iPhones, with the display that it needs: their programs and packages. */
const webKit = { WebKitWebDriver: 'webkit2gtk-driver', Xvfb: 'xvfb' }

/** Installs WebKit where that is possible; tells whether it is there. */
export function installWebKit() {
  const isThere = () => Object.keys(webKit).every(findProgram)
  return isThere() || (aptInstall(...Object.values(webKit)) && isThere())
}

/** Installs Debian's packages; tells whether it could. */
function aptInstall(...names) {
  const asRoot = process.getuid?.() === 0 ? [] : ['sudo', '-n']
  const mayInstall =
    spawnSync('apt-get', ['--version']).status === 0 &&
    (asRoot.length === 0 || spawnSync('sudo', ['-n', 'true']).status === 0)
  if (!mayInstall) return false
  const apt = (...parameters) => {
    const [program, ...rest] = [...asRoot, 'apt-get', '-qq', ...parameters]
    return spawnSync(program, rest, {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    })
  }
  console.log(`Installing ${names.join(' and ')} for the browser tests …`)
  apt('update')
  return apt('install', '-y', '--no-install-recommends', ...names).status === 0
}

function findProgram(name) {
  const folders = (process.env.PATH ?? '').split(delimiter)
  return folders.map((folder) => join(folder, name)).find(isProgram)
}

function isProgram(file) {
  try {
    accessSync(file, constants.X_OK)
    return statSync(file).isFile()
  } catch {
    return false
  }
}
