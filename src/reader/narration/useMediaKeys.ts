import { onBeforeUnmount, onMounted } from 'vue'
import { useAppStore } from '@/core/readerStore'

/** Actions of the Media Session API, such as headset keys, and the actions of `PlaybackStore` that they run. */
const storeActionByMediaAction = [
  ['pause', 'pause'],
  ['play', 'continue'],
] as const

/**
 * Lets the media keys of headsets and keyboards pause and resume the narration. By default, they would control the
 * `<audio>` element directly. The store would then not know whether the narration plays.
 */
export function useMediaKeys(): void {
  const store = useAppStore()
  onMounted(() => {
    for (const [mediaAction, storeAction] of storeActionByMediaAction) {
      navigator.mediaSession?.setActionHandler(
        mediaAction,
        () => void store.dispatch(`PlaybackStore/${storeAction}`),
      )
    }
  })
  onBeforeUnmount(() => {
    for (const [mediaAction] of storeActionByMediaAction) {
      navigator.mediaSession?.setActionHandler(mediaAction, null)
    }
  })
}
