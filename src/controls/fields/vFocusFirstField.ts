import type { Directive } from 'vue'

const FIELD = ':is(input, textarea):not([type=hidden], :disabled, [readonly])'

/**
 * Focuses the first field of a form that opens in a popup, so that the user can type immediately. Not on a touch
 * screen, where the keyboard would then cover the form.
 */
export const vFocusFirstField: Directive<HTMLElement> = {
  mounted(form) {
    const popup = form.closest('.v-overlay__content')
    const { activeElement } = document
    const hasFocus = popup !== activeElement && popup?.contains(activeElement)
    if (!popup || hasFocus || !matchMedia('(pointer: fine)').matches) return
    form.querySelector<HTMLElement>(FIELD)?.focus({ preventScroll: true })
  },
}
