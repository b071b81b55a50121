import { onMounted, shallowRef, watch, type Component, type ShallowRef } from 'vue'
import { useAppStore } from '@/core/store'
import { whenPageIdle } from '@/core/utilities/whenPageIdle'
import { LocalizationService } from '@/i18n/LocalizationService'

/** Comes after the first screen; where the network fails it comes with the network, and nobody is told. */
export function useDeferredComponent(
  load: () => Promise<{ default: Component }>,
  isDue: () => Promise<unknown> = whenPageIdle,
): ShallowRef<Component | undefined> {
  const component = shallowRef<Component>()
  const store = useAppStore()

  async function fetchComponent(): Promise<void> {
    try {
      const [{ default: loaded }] = await Promise.all([load(), LocalizationService.loadFullEnglish()])
      component.value ??= loaded
    } catch {
      // The next time that the network is back.
    }
  }

  onMounted(async () => {
    await isDue()
    await fetchComponent()
  })
  watch(
    () => store.getters['ContextStore/isOnline'],
    (isOnline) => isOnline && fetchComponent(),
  )
  return component
}
