import type { Directive } from 'vue'

const FIELD = ':is(input, textarea):not([type=hidden], :disabled, [readonly])'

/**
 * A form that opens in a popup takes in its first field what one types. On a touch screen, whose keyboard would cover
 * it, the field waits for the finger.
 */
export const vFocusFirstField: Directive<HTMLElement> = {
  mounted(form) {
    const popup = form.closest('.v-overlay__content')
    const { activeElement } = document
    const isInUse = popup !== activeElement && popup?.contains(activeElement)
    if (!popup || isInUse || !matchMedia('(pointer: fine)').matches) return
    form.querySelector<HTMLElement>(FIELD)?.focus({ preventScroll: true })
  },
}
