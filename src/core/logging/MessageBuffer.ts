import { bufferLimits } from '@/core/logging/bufferLimits'
import type { Message } from '@/core/logging/Message'

export interface MessageSender {
  push(message: Message): void
  flush(): void
  flushSync(): void
}

const { capacity, dropCount } = bufferLimits

let sender: MessageSender | undefined
let waitingMessages: Message[] = []

/** Passes log messages on to the sender. Until the application has set one, the messages wait here. */
export const MessageBuffer = {
  setImpl(newSender: MessageSender): void {
    sender = newSender
    waitingMessages.forEach((message) => newSender.push(message))
    waitingMessages = []
  },
  push(message: Message): void {
    if (sender) {
      sender.push(message)
      return
    }
    if (waitingMessages.length >= capacity) {
      waitingMessages.splice(0, dropCount)
      console.log('MessageBuffer: buffer overflowed, top', dropCount, 'messages removed')
    }
    waitingMessages.push(message)
  },
  flush: (): void => sender?.flush(),
  flushSync: (): void => sender?.flushSync(),
}
