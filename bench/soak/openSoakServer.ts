import { spawn, type ChildProcess } from 'node:child_process'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import type { BrowserContext, Route } from 'playwright-core'
import type { CreatedSession } from '../../sample/server/sessions/createSession'
import type { SoakServer } from './serve'
import type { StoredDocument } from '@/core/StoredDocument'

interface SoakServerHandle {
  session: CreatedSession
  /** All that the server has printed. */
  output: () => string
  /** Sends what the pages ask of their server to this one. */
  serve: (context: BrowserContext) => Promise<unknown>
  readDocuments: () => Promise<StoredDocument[]>
  /** Keeps the document server out of reach; once in the middle of a batch, where it is told to. */
  setAway: (state: 'away' | 'afterBatch' | 'here') => void
  /** The next batch is written, but nobody hears of it. */
  loseAnswer: () => void
  restart: () => Promise<void>
  close: () => Promise<void>
}

const isBatch = (url: string): boolean => /_bulk_(docs|get)/.test(url)

/** The sample server as a process that can be killed, and the network before it. */
export async function openSoakServer(): Promise<SoakServerHandle> {
  const folder = await mkdtemp(join(tmpdir(), 'soak-'))
  let process: ChildProcess
  let output = ''
  let current: SoakServer | undefined
  let away: 'away' | 'afterBatch' | 'here' = 'here'
  let isAnswerLost = false

  async function start(): Promise<SoakServer> {
    const child = spawn('node', [resolve(import.meta.dirname, 'runServer.mjs'), folder])
    process = child
    return new Promise((started, failed) => {
      const listen = (data: Buffer) => {
        output += String(data)
        const [line] = /^\{"origin.*$/m.exec(output) ?? []
        if (!line) return
        output = output.replace(line, '')
        started(JSON.parse(line) as SoakServer)
      }
      child.stdout.on('data', listen)
      child.stderr.on('data', listen)
      child.once('exit', () => failed(new Error(`The server has ended: ${output}`)))
    })
  }

  async function stop(): Promise<void> {
    const ended = new Promise((resolveEnd) => process.once('exit', resolveEnd))
    process.kill('SIGKILL')
    await ended
  }

  async function answer(route: Route): Promise<void> {
    const url = route.request().url()
    if (!current || (away === 'away' && url.includes('/server/db'))) return route.abort('connectionrefused')
    const address = current.origin + url.slice(new URL(url).origin.length)
    if (!isBatch(url)) return route.continue({ url: address })
    if (away === 'afterBatch') away = 'away'
    if (!isAnswerLost) return route.continue({ url: address })
    isAnswerLost = false
    await route.fetch({ url: address })
    return route.abort('connectionreset')
  }

  const first = await start()
  current = first
  const { user, pass, prefix } = first.session.user.sync
  const authorization = `Basic ${btoa(`${user}:${pass}`)}`
  return {
    session: first.session,
    output: () => output,
    // A page that reloads, or a server that ends, leaves requests without an answer.
    serve: (context) => context.route('**/server/**', (route) => answer(route).catch(() => undefined)),
    async readDocuments() {
      const path = `/server/db/${prefix}user_${user}_rw/_all_docs?include_docs=true&conflicts=true`
      const response = await fetch(`${current?.origin}${path}`, { headers: { authorization } })
      return ((await response.json()) as { rows: { doc: StoredDocument }[] }).rows.map(({ doc }) => doc)
    },
    setAway: (state) => void (away = state),
    loseAnswer: () => void (isAnswerLost = true),
    async restart() {
      current = undefined
      await stop()
      current = await start()
    },
    async close() {
      await stop()
      await rm(folder, { recursive: true })
    },
  }
}
