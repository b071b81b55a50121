import { debounce } from 'es-toolkit'
import { bufferLimits } from '@/core/logging/bufferLimits'
import type { Message } from '@/core/logging/Message'
import { createQueue } from '@/core/utilities/createQueue'
import { HttpClient } from '@/data/HttpClient'

const FULL_BATCH = 100
const PAUSE_AFTER_MESSAGE = 5000
const PAUSE_AFTER_FATAL = 100
const PAUSE_AFTER_FAILURE = 20_000

let serverUrl = ''
let runId = ''
let buffer: Message[] = []
/** Those of the buffer that the ordinary send carries. */
const inFlight = new Set<Message>()
const inTurn = createQueue()
let retry: ReturnType<typeof setTimeout> | undefined

/** By identity: another send may have taken some of them out meanwhile. */
function remove(messages: Message[]): void {
  const removed = new Set(messages)
  buffer = buffer.filter((message) => !removed.has(message))
  removed.forEach((message) => inFlight.delete(message))
}

async function ship(messages: Message[]): Promise<void> {
  await HttpClient.send({ method: 'put', url: `${serverUrl}rest/message`, data: messages })
  remove(messages)
}

function retryLater(): void {
  clearTimeout(retry)
  retry = setTimeout(flush, PAUSE_AFTER_FAILURE)
}

async function sendBuffer(): Promise<void> {
  if (!buffer.length) return
  const messages = [...buffer]
  messages.forEach((message) => inFlight.add(message))
  await ship(messages).catch(retryLater)
  inFlight.clear()
}

function flush(): void {
  clearTimeout(retry)
  void inTurn(sendBuffer)
}

const flushAfterMessage = debounce(flush, PAUSE_AFTER_MESSAGE)
const flushAfterFatal = debounce(flush, PAUSE_AFTER_FATAL)

/** Sends log messages to the server in batches; nothing of its own is logged. */
export const MessageBufferService = {
  init(context: { serverUrl: string }, currentRunId: string): void {
    serverUrl = context.serverUrl
    runId = currentRunId
  },

  setRunId(currentRunId: string): void {
    runId = currentRunId
  },

  push(message: Message): void {
    if (buffer.length >= bufferLimits.capacity) remove(buffer.slice(0, bufferLimits.dropCount))
    buffer.push({ ...message, runId })
    if (message.params.level === 'FATAL') {
      flushAfterFatal()
      return
    }
    flushAfterMessage()
    if (buffer.length - inFlight.size === FULL_BATCH) setTimeout(flush)
  },

  flush,

  /** At once and beside the ordinary send; what fails stays for that one. */
  async flushSync(): Promise<void> {
    if (buffer.length) await ship([...buffer]).catch(() => undefined)
  },
}
