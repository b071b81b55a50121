import { onBeforeUnmount, onMounted, type Ref } from 'vue'

const STEPS: Partial<Record<string, number>> = { ArrowDown: 1, ArrowUp: -1 }
const ITEM_SELECTOR = 'button:enabled, a[href]'

function moveFocus(event: KeyboardEvent): void {
  const direction = STEPS[event.key]
  if (!direction || event.defaultPrevented || !(event.currentTarget instanceof Element)) return
  const items = [...event.currentTarget.querySelectorAll<HTMLElement>(ITEM_SELECTOR)]
  const index = items.findIndex((item) => item === document.activeElement)
  // If no item has the focus, ArrowDown moves it to the first item and ArrowUp to the last one.
  const next = index < 0 && direction < 0 ? -1 : (index + direction) % items.length
  event.preventDefault()
  items.at(next)?.focus()
}

/** Lets the arrow keys move the focus in the menu that contains `list`. After the last item, the first one follows. */
export function useArrowKeys(list: Readonly<Ref<HTMLElement | null>>): void {
  let menu: HTMLElement | null | undefined
  onMounted(() => {
    menu = list.value?.closest('.v-overlay__content')
    menu?.addEventListener('keydown', moveFocus)
  })
  onBeforeUnmount(() => menu?.removeEventListener('keydown', moveFocus))
}
