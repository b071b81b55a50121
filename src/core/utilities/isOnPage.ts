import { isTyping } from '@/core/utilities/isTyping'

/** Whether a key is meant for the page, and neither for a text that somebody writes nor for a popup. */
export const isOnPage = (event: KeyboardEvent): boolean =>
  !isTyping(event) && !(event.target instanceof Element && event.target.closest('.v-overlay'))
