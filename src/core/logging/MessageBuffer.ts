import { bufferLimits } from '@/core/logging/bufferLimits'
import type { Message } from '@/core/logging/Message'

export interface MessageSender {
  push(message: Message): void
  flush(): void
  flushSync(): void
}

const { capacity, dropCount } = bufferLimits

let sender: MessageSender | undefined
let waiting: Message[] = []

/** The way to the server for log messages; they wait here until the start has handed over a sender. */
export const MessageBuffer = {
  setImpl(impl: MessageSender): void {
    sender = impl
    waiting.forEach((message) => impl.push(message))
    waiting = []
  },
  push(message: Message): void {
    if (sender) {
      sender.push(message)
      return
    }
    if (waiting.length >= capacity) {
      waiting.splice(0, dropCount)
      console.log('MessageBuffer: buffer overflowed, top', dropCount, 'messages removed')
    }
    waiting.push(message)
  },
  flush: (): void => sender?.flush(),
  flushSync: (): void => sender?.flushSync(),
}
