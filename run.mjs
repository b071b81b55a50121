// Runs before anything is installed, so it uses Node.js's own modules only.
import { spawn, spawnSync } from 'node:child_process'
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { provideWebKit, requireBrowser } from './browser.mjs'

const readJson = (path) => JSON.parse(readFileSync(path, 'utf8'))

function isInstalled() {
  const installedList = 'node_modules/.package-lock.json'
  if (!existsSync(installedList)) return false
  const installed = readJson(installedList).packages
  const wanted = Object.entries(readJson('package-lock.json').packages)
  return wanted.every(
    ([path, { version, optional }]) => !path || optional || installed[path]?.version === version,
  )
}

function run(command, args, env = {}) {
  const { status } = spawnSync(command, args, {
    stdio: 'inherit',
    shell: process.platform === 'win32',
    env: { ...process.env, ...env },
  })
  return status === 0
}

const tool = (name, args, env) => run(process.execPath, [`node_modules/${name}`, ...args], env)

function mustRun(succeeded, what) {
  if (!succeeded) throw new Error(`${what} failed.`)
}

/** What npm warns of lies in other people's packages. */
function install() {
  if (isInstalled()) return
  console.log('Installing the packages ...')
  mustRun(run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error']), 'The installation')
}

const build = (logLevel = 'warn') => tool('vite/bin/vite.js', ['build', '--logLevel', logLevel])

/**
 * Types, style and format side by side: they only read the code. Style takes longest, on several cores unless tests need
 * them.
 */
async function check(styleThreads = 'auto') {
  const checks = [
    ['vue-tsc/bin/vue-tsc.js', '--noEmit'],
    ['eslint/bin/eslint.js', '.', '--max-warnings', '0', '--concurrency', styleThreads],
    ['prettier/bin/prettier.cjs', '--check', '--log-level', 'warn', '.'],
  ].map(
    ([name, ...args]) =>
      new Promise((resolve) => {
        spawn(process.execPath, [`node_modules/${name}`, ...args], { stdio: 'inherit' }).on('close', resolve)
      }),
  )
  const codes = await Promise.all(checks)
  mustRun(
    codes.every((code) => code === 0),
    'The check of types, style and format',
  )
}

const isFailed = ({ status }) => status === 'failed'

const countPassed = (files) =>
  files.flatMap(({ assertionResults }) => assertionResults).filter(({ status }) => status === 'passed').length

/** With its reason, by test. A file that cannot be loaded holds no failed test, yet it is a failure. */
function listFailures({ name, message, assertionResults }) {
  const tests = assertionResults.filter(isFailed)
  if (tests.length === 0) return [[name, message]]
  return tests.map(({ fullName, failureMessages }) => [`${name} > ${fullName}`, failureMessages.join('\n')])
}

/** Those whose path holds one of the words; without a word all. */
const hasJourneys = (only, names = readdirSync('journeys')) =>
  only.length === 0 || names.some((name) => only.some((word) => `journeys/${name}`.includes(word)))

async function test(only) {
  const CHROME_PATH = requireBrowser()
  install()
  const withJourneys = hasJourneys(only)
  const lacksWebKit = hasJourneys(only, ['webkit.journey.ts']) && !provideWebKit()
  // Each journey drives the built application.
  if (withJourneys) mustRun(build(), 'The build')
  const checked = only.length === 0 ? check('off') : undefined
  const projects = ['browser', 'node', ...(withJourneys ? ['journeys'] : [])]
  const results = mkdtempSync(join(tmpdir(), 'lanternbook-tests-'))
  const runFiles = (...settings) => {
    const outputFile = join(results, 'results.json')
    rmSync(outputFile, { force: true })
    const flags = ['--reporter=default', '--reporter=json', `--outputFile.json=${outputFile}`]
    const succeeded = tool(
      'vitest/vitest.mjs',
      ['run', ...flags, ...projects.flatMap((project) => ['--project', project]), ...settings],
      { CHROME_PATH },
    )
    const { testResults: files = [] } = existsSync(outputFile) ? readJson(outputFile) : {}
    return { succeeded, files }
  }
  try {
    let { succeeded, files } = runFiles(...only)
    let repeated = []
    // A busy machine is slow, not broken: after a whole run, what failed runs once more, by itself.
    if (!succeeded && (only.length === 0 || process.env.CI)) {
      const failed = files.filter(isFailed)
      repeated = failed.length > 0 ? failed.flatMap(listFailures) : [['all, as the tests broke off']]
      const kept = failed.length > 0 ? files.filter((file) => !isFailed(file)) : []
      const again = failed.length > 0 ? failed.map(({ name }) => name) : only
      ;({ succeeded, files } = runFiles('--retry=1', ...again))
      files = [...kept, ...files]
    }
    const failures = files.filter(isFailed).flatMap(listFailures)
    if (!succeeded && failures.length === 0) failures.push(['The tests broke off.'])
    for (const failure of failures) console.log(`\nFAILED ${failure.join('\n')}`)
    for (const [test] of repeated) console.log(`\nNeeded a second try: ${test}`)
    if (lacksWebKit) console.log('\nLeft out, as WebKit is missing: journeys/webkit.journey.ts')
    console.log(`\n${countPassed(files)} passed, ${failures.length} failed`)
    if (failures.length > 0) process.exitCode = 1
    await checked
  } finally {
    rmSync(results, { recursive: true, force: true })
  }
}

const commands = {
  start() {
    install()
    mustRun(build(), 'The build')
    // Without the lock a second start takes the next free port.
    tool('vite/bin/vite.js', ['preview', '--port', '4173', '--bypass-lock'])
  },
  dev() {
    install()
    tool('vite/bin/vite.js', ['--bypass-lock'])
  },
  build() {
    install()
    mustRun(build('info'), 'The build')
  },
  check() {
    install()
    return check()
  },
  test,
  'test:watch'(only) {
    const CHROME_PATH = requireBrowser()
    install()
    const flags = ['--changed', '--project', 'browser', '--project', 'node']
    tool('vitest/vitest.mjs', ['watch', ...flags, ...only], { CHROME_PATH })
  },
  bench(parts) {
    const CHROME_PATH = requireBrowser()
    install()
    mustRun(build(), 'The build')
    mustRun(tool('vitest/vitest.mjs', ['run', '--project', 'bench', ...parts], { CHROME_PATH }), 'The bench')
  },
  'sample:reset'() {
    rmSync('.sample/state', { recursive: true, force: true })
  },
}

const [command, ...options] = process.argv.slice(2)
try {
  await commands[command](options)
} catch (error) {
  console.error(error.message)
  process.exitCode = 1
}
