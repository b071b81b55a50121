import { onScopeDispose, ref, type Ref } from 'vue'

export const ToasterEvents = { WAS_HIDDEN: 'wasHidden', UNDO: 'undo' } as const

export interface ToasterEvent {
  type: (typeof ToasterEvents)[keyof typeof ToasterEvents]
  data: object
}

interface ToasterState {
  /**
   * True from the first call of `present`. The toaster is then rendered, at first below the visible area. `hide` does
   * not change this, so that the toaster can slide out. A toaster that does not slide sets it to false in `onHidden`.
   */
  isShown: Ref<boolean>
  /** True while the toaster is visible. It slides in and out when this changes. */
  isPresented: Ref<boolean>
  /** Renders the toaster and slides it in. Hides it after `duration` ms, if that is set. */
  present(duration?: number): void
  hideAfter(duration: number): void
  hide(): void
}

/** In ms. The toaster has to be rendered in its first position before it can slide in. */
const SLIDE_IN_DELAY = 100

/** Shows and hides a toaster. Calls `onHidden` when it begins to slide out. */
export function useToasterState(onHidden: () => void): ToasterState {
  const isShown = ref(false)
  const isPresented = ref(false)
  let slideInTimer: ReturnType<typeof setTimeout> | undefined
  let hideTimer: ReturnType<typeof setTimeout> | undefined

  function hide(): void {
    clearTimeout(slideInTimer)
    clearTimeout(hideTimer)
    isPresented.value = false
    onHidden()
  }

  function hideAfter(duration: number): void {
    clearTimeout(hideTimer)
    hideTimer = setTimeout(hide, duration)
  }

  function present(duration?: number): void {
    isShown.value = true
    clearTimeout(slideInTimer)
    slideInTimer = setTimeout(() => {
      isPresented.value = true
      if (duration !== undefined) hideAfter(duration)
    }, SLIDE_IN_DELAY)
  }

  onScopeDispose(() => {
    clearTimeout(slideInTimer)
    clearTimeout(hideTimer)
  })
  return { isShown, isPresented, present, hideAfter, hide }
}
