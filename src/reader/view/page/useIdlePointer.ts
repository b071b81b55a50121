import { onBeforeUnmount, ref } from 'vue'

/** In ms. */
const IDLE_DELAY = 5000

/** Hides the mouse pointer over the text while it does not move. */
export function useIdlePointer() {
  const isPointerHidden = ref(false)
  let hideTimer: ReturnType<typeof setTimeout> | undefined

  function showPointer(): void {
    isPointerHidden.value = false
    clearTimeout(hideTimer)
    hideTimer = setTimeout(() => (isPointerHidden.value = true), IDLE_DELAY)
  }

  onBeforeUnmount(() => clearTimeout(hideTimer))
  return { isPointerHidden, showPointer }
}
