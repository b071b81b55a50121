import { isInFormField } from '@/core/utilities/isInFormField'

/** Whether a pressed key is for the page, and neither for a form field nor for a popup. */
export const isKeyForPage = (event: KeyboardEvent): boolean =>
  !isInFormField(event) && !(event.target instanceof Element && event.target.closest('.v-overlay'))
