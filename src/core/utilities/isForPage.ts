import { isInFormField } from '@/core/utilities/isInFormField'

/** Whether a key is meant for the page, and neither for a text that somebody writes nor for a popup. */
export const isForPage = (event: KeyboardEvent): boolean =>
  !isInFormField(event) && !(event.target instanceof Element && event.target.closest('.v-overlay'))
