// Runs before anything is installed, so it uses Node.js's own modules only.
import { spawn, spawnSync } from 'node:child_process'
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { requireBrowser } from './browser.mjs'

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

/** Those that only read the code go side by side, and beside the tests. */
function startChecks(checks) {
  const results = checks.map(
    ([name, ...args]) =>
      new Promise((resolve) => {
        spawn(process.execPath, [`node_modules/${name}`, ...args], { stdio: 'inherit' }).on('close', resolve)
      }),
  )
  return Promise.all(results)
}

const tool = (name, args, env) => run(process.execPath, [`node_modules/${name}`, ...args], env)

function mustRun(succeeded, what) {
  if (!succeeded) throw new Error(`${what} failed.`)
}

function install() {
  if (!isInstalled()) mustRun(run('npm', ['ci', '--no-audit', '--no-fund']), 'The installation')
}

const build = () => tool('vite/bin/vite.js', ['build', '--logLevel', 'warn'])

const isFailed = ({ status }) => status === 'failed'

const countPassed = (files) =>
  files.flatMap(({ assertionResults }) => assertionResults).filter(({ status }) => status === 'passed').length

/** A file that cannot be loaded holds no failed test, yet it is a failure. */
function describeFailures({ name, message, assertionResults }) {
  const tests = assertionResults.filter(isFailed)
  if (tests.length === 0) return [`${name}\n${message}`]
  return tests.map(({ fullName, failureMessages }) => `${name} > ${fullName}\n${failureMessages.join('\n')}`)
}

async function test(only) {
  const CHROME_PATH = requireBrowser()
  install()
  const results = mkdtempSync(join(tmpdir(), 'lanternbook-tests-'))
  const failures = []
  let passed = 0
  const runFiles = (projects, ...settings) => {
    const outputFile = join(results, `${projects[0]}.json`)
    rmSync(outputFile, { force: true })
    const flags = ['--reporter=default', '--reporter=json', `--outputFile.json=${outputFile}`]
    const succeeded = tool(
      'vitest/vitest.mjs',
      ['run', ...flags, ...settings, ...projects.flatMap((project) => ['--project', project])],
      { CHROME_PATH },
    )
    const { testResults: files = [] } = existsSync(outputFile) ? readJson(outputFile) : {}
    return { succeeded, files }
  }
  const runTests = (projects, ...settings) => {
    let { succeeded, files } = runFiles(projects, ...settings, ...only)
    // A busy machine is slow, not broken: in a landing what failed runs once more, by itself.
    if (!succeeded && process.env.CI) {
      const failed = files.filter(isFailed)
      const kept = failed.length > 0 ? files.filter((file) => !isFailed(file)) : []
      const again = failed.length > 0 ? failed.map(({ name }) => name) : only
      ;({ succeeded, files } = runFiles(projects, ...settings, '--retry=1', ...again))
      files = [...kept, ...files]
    }
    passed += countPassed(files)
    failures.push(...files.filter(isFailed).flatMap(describeFailures))
    if (!succeeded && !files.some(isFailed))
      failures.push(`The tests of ${projects.join(' and ')} broke off.`)
  }
  try {
    const checks = startChecks([
      ['vue-tsc/bin/vue-tsc.js', '--noEmit'],
      ['eslint/bin/eslint.js', '.', '--max-warnings', '0'],
      ['prettier/bin/prettier.cjs', '--check', '--log-level', 'warn', '.'],
    ])
    runTests(['browser', 'node'])
    const codes = await checks
    mustRun(
      codes.every((code) => code === 0),
      'The check of types, style and format',
    )
    mustRun(build(), 'The build')
    // Each journey drives a browser and a server of its own.
    runTests(['journeys'], '--maxWorkers=4')
  } finally {
    rmSync(results, { recursive: true, force: true })
  }
  for (const failure of failures) console.log(`\nFAILED ${failure}`)
  console.log(`\n${passed} passed, ${failures.length} failed`)
  if (failures.length > 0) process.exitCode = 1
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
  test,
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
