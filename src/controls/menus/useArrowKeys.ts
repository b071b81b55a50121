import { onBeforeUnmount, onMounted, type Ref } from 'vue'

const STEPS: Partial<Record<string, number>> = { ArrowDown: 1, ArrowUp: -1 }
const ENTRY = 'button:enabled, a[href]'

function step(event: KeyboardEvent): void {
  const by = STEPS[event.key]
  if (!by || event.defaultPrevented || !(event.currentTarget instanceof Element)) return
  const entries = [...event.currentTarget.querySelectorAll<HTMLElement>(ENTRY)]
  const place = entries.findIndex((entry) => entry === document.activeElement)
  const next = place < 0 && by < 0 ? -1 : (place + by) % entries.length
  event.preventDefault()
  entries.at(next)?.focus()
}

/** In the menu that holds this list, the arrows lead from entry to entry, and around its ends. */
export function useArrowKeys(list: Readonly<Ref<HTMLElement | null>>): void {
  let menu: HTMLElement | null | undefined
  onMounted(() => {
    menu = list.value?.closest('.v-overlay__content')
    menu?.addEventListener('keydown', step)
  })
  onBeforeUnmount(() => menu?.removeEventListener('keydown', step))
}
