import { watch } from 'vue'
import { useRoute } from 'vue-router'

/** Who goes back must see where he is, and is done with what the page before had asked. */
export function closeWithPage(close: () => void): void {
  const route = useRoute()
  // Parameters leave the address of a page that stays.
  watch(() => route.path, close)
}
