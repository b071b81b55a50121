import { spawn, type ChildProcess } from 'node:child_process'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import type { BrowserContext, Route } from 'playwright-core'
import type { CreatedSession } from '../../sample/server/sessions/createSession'
import type { SoakServer } from './startSoakServer'
import type { StoredDocument } from '@/core/StoredDocument'

interface SoakServerHandle {
  session: CreatedSession
  /** Returns everything that the server has printed. */
  getOutput: () => string
  /** Redirects the server requests of the pages to this server. */
  redirectRequests: (context: BrowserContext) => Promise<unknown>
  readDocuments: () => Promise<StoredDocument[]>
  /** Makes the document server unavailable: immediately, or after the next batch of documents. */
  setAvailability: (state: 'unavailable' | 'afterBatch' | 'available') => void
  /** Lets the server save the next batch of documents, but not respond to the page. */
  loseNextResponse: () => void
  restart: () => Promise<void>
  close: () => Promise<void>
}

const isBatchRequest = (url: string): boolean => /_bulk_(docs|get)/.test(url)

/** Starts the sample server in a process that can be killed, and simulates the network between it and the pages. */
export async function openSoakServer(): Promise<SoakServerHandle> {
  const folder = await mkdtemp(join(tmpdir(), 'soak-'))
  let process: ChildProcess
  let output = ''
  let current: SoakServer | undefined
  let availability: 'unavailable' | 'afterBatch' | 'available' = 'available'
  let shouldLoseResponse = false

  async function startProcess(): Promise<SoakServer> {
    const child = spawn('node', [resolve(import.meta.dirname, 'runServer.mjs'), folder])
    process = child
    return new Promise((started, failed) => {
      const readOutput = (data: Buffer) => {
        output += String(data)
        // As soon as the server is ready, it prints its origin and session as one line of JSON.
        const [line] = /^\{"origin.*$/m.exec(output) ?? []
        if (!line) return
        output = output.replace(line, '')
        started(JSON.parse(line) as SoakServer)
      }
      child.stdout.on('data', readOutput)
      child.stderr.on('data', readOutput)
      child.once('exit', () => failed(new Error(`The server stopped unexpectedly: ${output}`)))
    })
  }

  async function killProcess(): Promise<void> {
    const ended = new Promise((resolveEnd) => process.once('exit', resolveEnd))
    process.kill('SIGKILL')
    await ended
  }

  async function forwardRequest(route: Route): Promise<void> {
    const url = route.request().url()
    if (!current || (availability === 'unavailable' && url.includes('/server/db')))
      return route.abort('connectionrefused')
    const targetUrl = current.origin + url.slice(new URL(url).origin.length)
    if (!isBatchRequest(url)) return route.continue({ url: targetUrl })
    if (availability === 'afterBatch') availability = 'unavailable'
    if (!shouldLoseResponse) return route.continue({ url: targetUrl })
    shouldLoseResponse = false
    await route.fetch({ url: targetUrl })
    return route.abort('connectionreset')
  }

  const first = await startProcess()
  current = first
  const { user, pass, prefix } = first.session.user.sync
  const authorization = `Basic ${btoa(`${user}:${pass}`)}`
  return {
    session: first.session,
    getOutput: () => output,
    // Forwarding fails if the page reloads or the server stops in the meantime. The page then gets no response.
    redirectRequests: (context) =>
      context.route('**/server/**', (route) => forwardRequest(route).catch(() => undefined)),
    async readDocuments() {
      const path = `/server/db/${prefix}user_${user}_rw/_all_docs?include_docs=true&conflicts=true`
      const response = await fetch(`${current?.origin}${path}`, { headers: { authorization } })
      return ((await response.json()) as { rows: { doc: StoredDocument }[] }).rows.map(({ doc }) => doc)
    },
    setAvailability(state) {
      availability = state
    },
    loseNextResponse() {
      shouldLoseResponse = true
    },
    async restart() {
      current = undefined
      await killProcess()
      current = await startProcess()
    },
    async close() {
      await killProcess()
      await rm(folder, { recursive: true })
    },
  }
}
