import { onBeforeUnmount, onMounted, type Ref } from 'vue'

const STEPS: Partial<Record<string, number>> = { ArrowDown: 1, ArrowUp: -1 }
const ENTRY_SELECTOR = 'button:enabled, a[href]'

function moveFocus(event: KeyboardEvent): void {
  const direction = STEPS[event.key]
  if (!direction || event.defaultPrevented || !(event.currentTarget instanceof Element)) return
  const entries = [...event.currentTarget.querySelectorAll<HTMLElement>(ENTRY_SELECTOR)]
  const index = entries.findIndex((entry) => entry === document.activeElement)
  const next = index < 0 && direction < 0 ? -1 : (index + direction) % entries.length
  event.preventDefault()
  entries.at(next)?.focus()
}

/** Lets the arrow keys move the focus in the menu that contains `list`. The first entry follows after the last one. */
export function useArrowKeys(list: Readonly<Ref<HTMLElement | null>>): void {
  let menu: HTMLElement | null | undefined
  onMounted(() => {
    menu = list.value?.closest('.v-overlay__content')
    menu?.addEventListener('keydown', moveFocus)
  })
  onBeforeUnmount(() => menu?.removeEventListener('keydown', moveFocus))
}
