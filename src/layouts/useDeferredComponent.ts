import { onMounted, shallowRef, type Component, type ShallowRef } from 'vue'
import { onRetryRound } from '@/core/onRetryRound'
import { whenPageIdle } from '@/core/utilities/whenPageIdle'
import { LocalizationService } from '@/i18n/LocalizationService'

/**
 * Loads a component when the page is idle, or when `waitUntilNeeded` resolves. If that fails, it tries again when failed
 * requests can be repeated, and shows no error. Also loads the English messages, because at the start there are only
 * those of the first screen.
 */
export function useDeferredComponent(
  load: () => Promise<{ default: Component }>,
  waitUntilNeeded: () => Promise<unknown> = whenPageIdle,
): ShallowRef<Component | undefined> {
  const component = shallowRef<Component>()

  async function loadComponent(): Promise<void> {
    try {
      const [{ default: loaded }] = await Promise.all([load(), LocalizationService.loadAllEnglishMessages()])
      component.value ??= loaded
    } catch {
      // `onRetryRound` tries again.
    }
  }

  onMounted(async () => {
    await waitUntilNeeded()
    await loadComponent()
  })
  onRetryRound(() => {
    if (!component.value) void loadComponent()
  })
  return component
}
