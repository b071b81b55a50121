import { onScopeDispose, ref, type Ref } from 'vue'

export const ToasterEvents = { WAS_HIDDEN: 'wasHidden', UNDO: 'undo' } as const

export interface ToasterEvent {
  type: (typeof ToasterEvents)[keyof typeof ToasterEvents]
  data: object
}

interface ToasterState {
  isShown: Ref<boolean>
  isPresented: Ref<boolean>
  /** Draws the toaster below the screen, lets it rise and hides it after `duration` ms, when there is one. */
  present(duration?: number): void
  hideAfter(duration: number): void
  hide(): void
}

const RISE_DELAY = 100

/** The life of a toaster: hidden, presented, hidden. */
export function useToasterState(onHidden: () => void): ToasterState {
  const isShown = ref(false)
  const isPresented = ref(false)
  let rise: ReturnType<typeof setTimeout> | undefined
  let end: ReturnType<typeof setTimeout> | undefined

  function hide(): void {
    clearTimeout(rise)
    clearTimeout(end)
    isPresented.value = false
    onHidden()
  }

  function hideAfter(duration: number): void {
    clearTimeout(end)
    end = setTimeout(hide, duration)
  }

  function present(duration?: number): void {
    isShown.value = true
    clearTimeout(rise)
    rise = setTimeout(() => {
      isPresented.value = true
      if (duration !== undefined) hideAfter(duration)
    }, RISE_DELAY)
  }

  onScopeDispose(() => {
    clearTimeout(rise)
    clearTimeout(end)
  })
  return { isShown, isPresented, present, hideAfter, hide }
}
