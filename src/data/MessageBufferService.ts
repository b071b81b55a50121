import { debounce } from 'es-toolkit'
import { bufferLimits } from '@/core/logging/bufferLimits'
import type { Message } from '@/core/logging/Message'
import { createQueue } from '@/core/utilities/createQueue'
import { HttpClient } from '@/data/HttpClient'

/** When this number of messages is waiting, they are sent without a pause. */
const FULL_BATCH = 100
/** In ms, like the following pauses. */
const PAUSE_AFTER_MESSAGE = 5000
const PAUSE_AFTER_FATAL = 100
const PAUSE_AFTER_FAILURE = 20_000

let serverUrl = ''
let runId = ''
let buffer: Message[] = []
/** The messages that `flush` is sending. They stay in the buffer until the server has them. */
const sending = new Set<Message>()
const runInTurn = createQueue()
let retryTimer: ReturnType<typeof setTimeout> | undefined

/** Removes exactly these messages, because others may have been added or dropped since they were sent. */
function removeFromBuffer(messages: Message[]): void {
  const removed = new Set(messages)
  buffer = buffer.filter((message) => !removed.has(message))
  removed.forEach((message) => sending.delete(message))
}

async function sendMessages(messages: Message[]): Promise<void> {
  await HttpClient.send({ method: 'put', url: `${serverUrl}rest/message`, data: messages })
  removeFromBuffer(messages)
}

function flushLater(): void {
  clearTimeout(retryTimer)
  retryTimer = setTimeout(flush, PAUSE_AFTER_FAILURE)
}

async function sendBuffer(): Promise<void> {
  if (!buffer.length) return
  const messages = [...buffer]
  messages.forEach((message) => sending.add(message))
  await sendMessages(messages).catch(flushLater)
  sending.clear()
}

function flush(): void {
  clearTimeout(retryTimer)
  void runInTurn(sendBuffer)
}

const flushAfterMessage = debounce(flush, PAUSE_AFTER_MESSAGE)
const flushAfterFatal = debounce(flush, PAUSE_AFTER_FATAL)

/** Sends log messages to the server in batches. It logs nothing itself, because that would create new messages. */
export const MessageBufferService = {
  init(context: { serverUrl: string }, currentRunId: string): void {
    serverUrl = context.serverUrl
    runId = currentRunId
  },

  setRunId(currentRunId: string): void {
    runId = currentRunId
  },

  push(message: Message): void {
    if (buffer.length >= bufferLimits.capacity) removeFromBuffer(buffer.slice(0, bufferLimits.dropCount))
    buffer.push({ ...message, runId })
    if (message.params.level === 'FATAL') {
      flushAfterFatal()
      return
    }
    flushAfterMessage()
    // Only the message that fills the batch starts a flush. The flush also sends the messages that are added before it
    // runs.
    const isBatchFull = buffer.length - sending.size === FULL_BATCH
    if (isBatchFull) setTimeout(flush)
  },

  flush,

  /**
   * Despite its name, this is asynchronous. Sends the buffer immediately, even while `flush` is sending. If this fails,
   * `flush` sends the messages later.
   */
  async flushSync(): Promise<void> {
    if (buffer.length) await sendMessages([...buffer]).catch(() => undefined)
  },
}
