import { spawnSync } from 'node:child_process'
import { readFileSync, statSync } from 'node:fs'
import type { Release } from '@/core/configuration/ClientConfig'

const root = new URL('../../', import.meta.url)

function readLastCommit(): { revision: string; time: number } {
  const { stdout } = spawnSync('git', ['log', '-1', '--format=%H %ct'], { cwd: root, encoding: 'utf8' })
  const [revision = '', seconds] = stdout?.trim().split(' ') ?? []
  // Unpacked archives keep the time of their commit.
  const time = seconds ? Number(seconds) * 1000 : statSync(new URL('package.json', root)).mtimeMs
  return { revision, time }
}

/** Of the last commit, so that the same source gives the same files. The number grows with each minute. */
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
