import { spawnSync } from 'node:child_process'
import { accessSync, constants, existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

/** The first draws no window of its own, which leaves the tests a quarter of the processor. */
const names = ['chromium-headless-shell', 'chromium', 'google-chrome', 'chromium-browser']

const isExecutable = (path) => {
  try {
    accessSync(path, constants.X_OK)
    return true
  } catch {
    return false
  }
}

/** The path of the Chromium that tests and journeys drive, or undefined. */
export function findBrowser() {
  if (process.env.CHROME_PATH) return process.env.CHROME_PATH
  const folders = (process.env.PATH ?? '').split(delimiter)
  return names.flatMap((name) => folders.map((folder) => join(folder, name))).find(isExecutable)
}

const canInstall = () => existsSync('/etc/debian_version') && process.getuid?.() === 0

function apt(...words) {
  const { status } = spawnSync('apt-get', words, {
    stdio: ['ignore', 'ignore', 'inherit'],
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  })
  return status === 0
}

function installBrowser() {
  console.log('Installing chromium ...')
  apt('update')
  // Older releases lack the first.
  names.slice(0, 2).some((name) => apt('install', '-y', name))
  return findBrowser()
}

/** The books speak AAC in MP4, which some builds of Chromium leave out. */
function playsNarration(path) {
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

export function requireBrowser() {
  const path = findBrowser() ?? (canInstall() ? installBrowser() : undefined)
  if (!path) {
    throw new Error(
      'The tests need a browser: install the package chromium, or set CHROME_PATH to a Chromium.',
    )
  }
  if (!playsNarration(path)) {
    throw new Error(
      `${path} does not start or cannot play AAC sound: set CHROME_PATH to a Chromium that can.`,
    )
  }
  return path
}

/** The engine, what drives it, its AAC, and a screen that nobody sees. */
const webKitPackages = ['webkit2gtk-driver', 'gstreamer1.0-libav', 'xvfb']

/** Whether a journey can drive the engine of Safari. */
export const hasWebKit = () => spawnSync('dpkg', ['-s', ...webKitPackages]).status === 0

/** Whether it is there in the end; the tests can do without. */
export function provideWebKit() {
  if (hasWebKit() || !canInstall()) return hasWebKit()
  console.log('Installing webkit2gtk-driver ...')
  apt('update')
  apt('install', '-y', '--no-install-recommends', ...webKitPackages)
  return hasWebKit()
}
