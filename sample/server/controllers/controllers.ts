import type { Controller } from '../rest/Controller'
import { Message } from './Message'
import { Publications } from './Publications'

/** All that answer below `/server/rest/`. */
export const controllers: Controller[] = [Message, Publications]
