import { onBeforeUnmount, ref } from 'vue'

const IDLE_DELAY = 5000

/** Nothing but the text is seen while somebody reads. */
export function useIdlePointer() {
  const isPointerHidden = ref(false)
  let timer: ReturnType<typeof setTimeout> | undefined

  function showPointer(): void {
    isPointerHidden.value = false
    clearTimeout(timer)
    timer = setTimeout(() => (isPointerHidden.value = true), IDLE_DELAY)
  }

  onBeforeUnmount(() => clearTimeout(timer))
  return { isPointerHidden, showPointer }
}
