import { spawnSync } from 'node:child_process'
import { readFileSync, statSync } from 'node:fs'
import type { Release } from '@/core/configuration/ClientConfig'

const root = new URL('../../', import.meta.url)

function readLastCommit(): { revision: string; time: number } {
  const { stdout } = spawnSync('git', ['log', '-1', '--format=%H %ct'], { cwd: root, encoding: 'utf8' })
  const [revision = '', seconds] = stdout?.trim().split(' ') ?? []
  // Without Git, this is an unpacked archive, whose files have the time of the commit.
  const time = seconds ? Number(seconds) * 1000 : statSync(new URL('package.json', root)).mtimeMs
  return { revision, time }
}

/**
 * Returns the version, and the revision and time of the last commit. The time of the build itself would make each
 * build different, even without changes. `build_number` is the time in minutes, so newer commits have a higher number.
 */
export function readRelease(): Release {
  const { version } = JSON.parse(readFileSync(new URL('package.json', root), 'utf8')) as { version: string }
  const { revision, time } = readLastCommit()
  return {
    revision,
    version,
    build_number: String(Math.floor(time / 60_000)),
    build_date: new Date(time).toISOString().slice(0, 16).replace('T', ' '),
  }
}
