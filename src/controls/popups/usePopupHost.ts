import { onBeforeUnmount, reactive } from 'vue'
import { consumeEarlyToasters } from '@/controls/popups/earlyToasters'
import { loadPopup, type PopupComponentName, type ToasterName } from '@/controls/popups/popupRegistry'
import { isPersistent, useToasterQueue, type ToasterQueue } from '@/controls/popups/toasters/useToasterQueue'
import { getLogger } from '@/core/logging/Logger'
import type { StoreEvent, RootStore } from '@/core/store'

interface PopupHost {
  /** The component that shows the loader, or null while it is hidden. */
  loadingPopup: 'LoadingView' | null
  /**
   * The payload of the last store action that was about a popup. `LoadingView` receives it, and fills its bar if the
   * payload contains `isResolved`. No action does at present.
   */
  popupContext: object
}

const STORE_PREFIX = 'ManagePopupStore/'
/** In ms. */
const LOADER_HIDE_DELAY = 1000
const NO_CONTEXT = {}
/** Finds the names of actions that are not about a popup, such as "openErrorToaster". */
const TOASTER_OR_LOADER_ACTION = /toaster|finishLoader|startLoader/i

// `OpenedPopupView` and `confirmTasks` log under this name, too.
const logger = getLogger('appPopupMixin')
const toPopupContext = (payload: unknown): object =>
  typeof payload === 'object' && payload ? payload : NO_CONTEXT

/** Listens to the actions of `ManagePopupStore`, and provides the toasters and the loader that they request. */
export function usePopupHost(store: RootStore): { host: PopupHost; toasters: ToasterQueue } {
  const host = reactive<PopupHost>({
    loadingPopup: null,
    popupContext: NO_CONTEXT,
  })
  const toasters = useToasterQueue()
  let hideTimer: ReturnType<typeof setTimeout> | undefined

  function loadComponent(name: PopupComponentName): void {
    loadPopup(name).catch((error: unknown) => {
      logger.warn(`${name} could not be loaded`, error)
      toasters.remove((request) => request.name === name)
    })
  }

  function startLoader(): void {
    clearTimeout(hideTimer)
    host.loadingPopup = 'LoadingView'
    loadComponent(host.loadingPopup)
  }

  function finishLoader({ isImmediate }: { isImmediate?: boolean }): void {
    if (!host.loadingPopup) return
    clearTimeout(hideTimer)
    const hideLoader = (): void => {
      host.loadingPopup = null
    }
    if (isImmediate) hideLoader()
    else hideTimer = setTimeout(hideLoader, LOADER_HIDE_DELAY)
  }

  function showToaster(name: ToasterName, context: object): void {
    toasters.add(name, context)
    loadComponent(name)
  }

  const actionHandlers: Record<string, (payload: object) => void> = {
    startLoader,
    finishLoader,
    openToaster: (toaster) => showToaster('Toaster', { shouldPresent: true, ...toaster }),
    openSharedCompilationToaster: (toaster) => showToaster('SharedCompilationToaster', toaster),
    openReturnToCourseToaster: (toaster) => showToaster('ReturnToCourseToaster', toaster),
    closeReturnToCourseToaster: () => toasters.remove(({ name }) => name === 'ReturnToCourseToaster'),
    // The toaster to remove is the only persistent one with the name "Toaster".
    closeReturnToReadingToaster: () =>
      toasters.remove((request) => request.name === 'Toaster' && isPersistent(request)),
  }

  function handleAction({ type, payload }: StoreEvent<'actions'>): void {
    if (!type.startsWith(STORE_PREFIX)) return
    const action = type.slice(STORE_PREFIX.length)
    actionHandlers[action]?.(toPopupContext(payload))
    if (TOASTER_OR_LOADER_ACTION.test(action)) return
    if (!payload) logger.warn(`set popupContext default empty object for open popup ${type}`)
    host.popupContext = toPopupContext(payload)
  }

  const unsubscribe = store.subscribeAction({ after: handleAction })
  consumeEarlyToasters(store).forEach(handleAction)
  onBeforeUnmount(() => {
    unsubscribe()
    clearTimeout(hideTimer)
  })
  return { host, toasters }
}
