// Runs before the packages are installed, so this file and `browser.mjs` can import only modules of Node.js.
import { spawn, spawnSync } from 'node:child_process'
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { ensureWebKit, requireBrowser } from './browser.mjs'

const readJson = (path) => JSON.parse(readFileSync(path, 'utf8'))

/** Whether `node_modules` has every package in the version that `package-lock.json` requires. */
function arePackagesInstalled() {
  const installedList = 'node_modules/.package-lock.json'
  if (!existsSync(installedList)) return false
  const installed = readJson(installedList).packages
  const required = Object.entries(readJson('package-lock.json').packages)
  return required.every(
    // The empty path is the project itself.
    ([path, { version, optional }]) => !path || optional || installed[path]?.version === version,
  )
}

/** Runs a command and returns whether it succeeded. */
function runCommand(command, args, env = {}) {
  const { status } = spawnSync(command, args, {
    stdio: 'inherit',
    shell: process.platform === 'win32',
    env: { ...process.env, ...env },
  })
  return status === 0
}

/** Runs the script of an installed package, such as "vite/bin/vite.js", and returns whether it succeeded. */
const runPackage = (script, args, env) =>
  runCommand(process.execPath, [`node_modules/${script}`, ...args], env)

function requireSuccess(succeeded, step) {
  if (!succeeded) throw new Error(`${step} failed.`)
}

function installPackages() {
  if (arePackagesInstalled()) return
  console.log('Installing packages ...')
  // The warnings of npm are hidden, because they are about packages that we can't change.
  requireSuccess(runCommand('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error']), 'The installation')
}

const buildApplication = (logLevel = 'warn') =>
  runPackage('vite/bin/vite.js', ['build', '--logLevel', logLevel])

/**
 * Checks types, style and format at the same time. With type information, ESLint would take far more time and memory.
 * So Oxlint checks the one rule that needs types: every promise must be awaited or marked with `void`. Oxlint can't
 * read the scripts of `.vue` files.
 */
async function checkCode() {
  const checks = [
    ['vue-tsc/bin/vue-tsc.js', '--noEmit'],
    ['eslint/bin/eslint.js', '.', '--max-warnings', '0'],
    ['oxlint/bin/oxlint', '--type-aware', '--quiet'],
    ['prettier/bin/prettier.cjs', '--check', '--log-level', 'warn', '.'],
  ].map(
    ([script, ...args]) =>
      new Promise((resolve) => {
        spawn(process.execPath, [`node_modules/${script}`, ...args], { stdio: 'inherit' }).on(
          'close',
          resolve,
        )
      }),
  )
  const exitCodes = await Promise.all(checks)
  requireSuccess(
    exitCodes.every((code) => code === 0),
    'The check of types, style and format',
  )
}

const hasFailed = ({ status }) => status === 'failed'

const countPassedTests = (files) =>
  files.flatMap(({ assertionResults }) => assertionResults).filter(({ status }) => status === 'passed').length

/**
 * Returns the failed tests of a failed file, each with its error messages. A file that can't be loaded has no tests, so
 * the file itself is listed.
 */
function listFailures({ name, message, assertionResults }) {
  const tests = assertionResults.filter(hasFailed)
  if (tests.length === 0) return [{ test: name, reason: message }]
  return tests.map(({ fullName, failureMessages }) => ({
    test: `${name} > ${fullName}`,
    reason: failureMessages.join('\n'),
  }))
}

/** Whether one of the journeys matches one of the filters. Without filters, all tests run. */
const matchesJourneys = (filters, names = readdirSync('journeys')) =>
  filters.length === 0 || names.some((name) => filters.some((filter) => `journeys/${name}`.includes(filter)))

/**
 * Runs all tests and checks, or only the tests whose path contains one of the filters. Failed files can run a second
 * time; then only their second result counts. Finally, it prints a summary of the tests.
 */
async function test(filters) {
  const CHROME_PATH = requireBrowser()
  installPackages()
  const withJourneys = matchesJourneys(filters)
  const isWebKitMissing = matchesJourneys(filters, ['webkit.journey.ts']) && !ensureWebKit()
  // Journeys use the built application.
  if (withJourneys) requireSuccess(buildApplication(), 'The build')
  // The checks run at the same time as the tests. Their result is awaited after the summary.
  const checks = filters.length === 0 ? checkCode() : undefined
  const projects = ['browser', 'node', ...(withJourneys ? ['journeys'] : [])]
  const resultsFolder = mkdtempSync(join(tmpdir(), 'lanternbook-tests-'))
  const runTests = (...settings) => {
    const outputFile = join(resultsFolder, 'results.json')
    rmSync(outputFile, { force: true })
    const flags = ['--reporter=default', '--reporter=json', `--outputFile.json=${outputFile}`]
    const succeeded = runPackage(
      'vitest/vitest.mjs',
      ['run', ...flags, ...projects.flatMap((project) => ['--project', project]), ...settings],
      { CHROME_PATH },
    )
    const { testResults: files = [] } = existsSync(outputFile) ? readJson(outputFile) : {}
    return { succeeded, files }
  }
  try {
    let { succeeded, files } = runTests(...filters)
    let repeatedTests = []
    // Tests can time out on a busy machine. After a full run and in CI, the failed files run once more, without the
    // others.
    if (!succeeded && (filters.length === 0 || process.env.CI)) {
      const failedFiles = files.filter(hasFailed)
      if (failedFiles.length > 0) {
        repeatedTests = failedFiles.flatMap(listFailures).map(({ test }) => test)
        const passedFiles = files.filter((file) => !hasFailed(file))
        ;({ succeeded, files } = runTests('--retry=1', ...failedFiles.map(({ name }) => name)))
        files = [...passedFiles, ...files]
      } else {
        repeatedTests = ['all tests, because the first run ended unexpectedly']
        ;({ succeeded, files } = runTests('--retry=1', ...filters))
      }
    }
    const failures = files.filter(hasFailed).flatMap(listFailures)
    if (!succeeded && failures.length === 0) {
      failures.push({ test: 'all tests', reason: 'The test run ended unexpectedly.' })
    }
    for (const { test, reason } of failures) console.log(`\nFAILED ${test}\n${reason}`)
    for (const test of repeatedTests) console.log(`\nRepeated after a failure: ${test}`)
    if (isWebKitMissing) console.log('\nSkipped, because WebKit is not installed: journeys/webkit.journey.ts')
    console.log(`\n${countPassedTests(files)} passed, ${failures.length} failed`)
    if (failures.length > 0) process.exitCode = 1
    await checks
  } finally {
    rmSync(resultsFolder, { recursive: true, force: true })
  }
}

const commands = {
  start(options) {
    installPackages()
    console.log('Building the application ...')
    requireSuccess(buildApplication(), 'The build')
    console.log('Starting. The first time, this also builds the sample books ...')
    // With "--bypass-lock", the application can be started twice. The second one uses the next free port.
    runPackage('vite/bin/vite.js', ['preview', '--port', '4173', '--bypass-lock', ...options])
  },
  dev(options) {
    installPackages()
    runPackage('vite/bin/vite.js', ['--bypass-lock', ...options])
  },
  build() {
    installPackages()
    requireSuccess(buildApplication('info'), 'The build')
  },
  async check() {
    installPackages()
    await checkCode()
    console.log('Types, style and format are correct.')
  },
  test,
  'test:watch'(filters) {
    const CHROME_PATH = requireBrowser()
    installPackages()
    const flags = ['--changed', '--project', 'browser', '--project', 'node']
    runPackage('vitest/vitest.mjs', ['watch', ...flags, ...filters], { CHROME_PATH })
  },
  bench(parts) {
    const CHROME_PATH = requireBrowser()
    installPackages()
    requireSuccess(buildApplication(), 'The build')
    requireSuccess(
      runPackage('vitest/vitest.mjs', ['run', '--project', 'bench', ...parts], { CHROME_PATH }),
      'The performance test',
    )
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
