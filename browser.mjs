// `run.mjs` imports this file before the packages are installed, so it can import only modules of Node.js.
import { spawnSync } from 'node:child_process'
import { accessSync, constants, existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { delimiter, dirname, join } from 'node:path'

/**
 * Commands that start Chromium, the best one first. The headless shell renders no window, which saves about a quarter
 * of the processor time.
 */
const chromiumCommands = ['chromium-headless-shell', 'chromium', 'google-chrome', 'chromium-browser']

const isExecutable = (path) => {
  try {
    accessSync(path, constants.X_OK)
    return true
  } catch {
    return false
  }
}

/** Returns the path of the Chromium in which the tests run, or undefined if there is none. */
export function findBrowser() {
  if (process.env.CHROME_PATH) return process.env.CHROME_PATH
  const folders = (process.env.PATH ?? '').split(delimiter)
  return chromiumCommands
    .flatMap((command) => folders.map((folder) => join(folder, command)))
    .find(isExecutable)
}

const canInstallPackages = () => existsSync('/etc/debian_version') && process.getuid?.() === 0

/** Runs apt-get and returns whether it succeeded. */
function runApt(...args) {
  const { status } = spawnSync('apt-get', args, {
    stdio: ['ignore', 'ignore', 'inherit'],
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  })
  return status === 0
}

function installBrowser() {
  console.log('Installing Chromium with apt-get ...')
  runApt('update')
  // Older releases of Debian have only the second package.
  for (const name of ['chromium-headless-shell', 'chromium']) if (runApt('install', '-y', name)) break
  return findBrowser()
}

/** Whether this Chromium starts and can play the narration: AAC audio in MP4 files, which some builds can't decode. */
function canPlayNarration(path) {
  const page = `data:text/html,<script>document.write('['+new Audio().canPlayType('audio/mp4; codecs="mp4a.40.2"')+']')</script>`
  const rootFlags = process.getuid?.() === 0 ? ['--no-sandbox'] : []
  const flags = [
    '--headless',
    '--disable-gpu',
    '--no-first-run',
    '--disable-background-networking',
    ...rootFlags,
  ]
  const { stdout } = spawnSync(path, [...flags, '--dump-dom', page], { encoding: 'utf8', timeout: 60_000 })
  return /\[(probably|maybe)\]/.test(stdout ?? '')
}

/** Returns the path of a Chromium that can run the tests. Installs it if possible, and throws if there is none. */
export function requireBrowser() {
  const path = findBrowser() ?? (canInstallPackages() ? installBrowser() : undefined)
  if (!path) {
    throw new Error(
      'The tests need Chromium. Install the package "chromium", or set CHROME_PATH to the path of Chromium or Chrome.',
    )
  }
  if (!canPlayNarration(path)) {
    throw new Error(
      `${path} doesn't start, or can't play AAC audio. Set CHROME_PATH to the path of another Chromium or Chrome.`,
    )
  }
  return path
}

/** WebKit with its WebDriver, the AAC decoder, and a virtual display. */
const webKitPackages = ['webkit2gtk-driver', 'gstreamer1.0-libav', 'xvfb']

/** Created if WebKit can't be installed, so that later runs don't try again. It is deleted with `node_modules`. */
const failedInstallationMark = 'node_modules/.cache/webkit-not-installed'

/** Whether WebKit, the engine of Safari, is installed for the tests. */
export const hasWebKit = () => spawnSync('dpkg', ['-s', ...webKitPackages]).status === 0

/**
 * Installs WebKit if possible, and returns whether it is available. The tests can run without it, so a failed
 * installation is not repeated: without a network, it would delay every test run.
 */
export function ensureWebKit() {
  if (hasWebKit()) return true
  if (!canInstallPackages() || existsSync(failedInstallationMark)) return false
  console.log('Installing WebKit with apt-get ...')
  runApt('update')
  runApt('install', '-y', '--no-install-recommends', ...webKitPackages)
  if (hasWebKit()) return true
  mkdirSync(dirname(failedInstallationMark), { recursive: true })
  writeFileSync(failedInstallationMark, '')
  return false
}
