import type { Context } from '@/core/configuration/Context'
import { AppConstants } from '@/core/constants/AppConstants'
import { getLogger } from '@/core/logging/Logger'
import { pauseNarration } from '@/core/pauseNarration'
import type { ActionStore } from '@/core/store'
import { localize } from '@/i18n/LocalizationService'
import { checkForNewerVersion } from '@/layouts/updates/checkForNewerVersion'
import { UpdateEvents, type UpdateEvent } from '@/layouts/updates/UpdateEvents'
import { UpdateScheduler } from '@/layouts/updates/UpdateScheduler'
import { ClientNodeContext } from '@/platform/ClientNodeContext'
import { ElectronBridge } from '@/platform/shells/ElectronBridge'
import { phoneShell } from '@/platform/shells/phoneShell'

interface State {
  /** The time in ms until which a postponed update is not offered. 0 if the user has not postponed it. */
  remindAt: number
  /** Also true while the update that was found is being downloaded. */
  isCheckingForUpdate: boolean
  /** Whether the user is offered an update: it can be installed, and the user has not postponed it. */
  isUpdateAvailable: boolean
  isDownloading: boolean
  isDownloaded: boolean
}

type Store = ActionStore<State, 'ElectronStore' | 'UpdateStore'>

const logger = getLogger('UpdateStore')

/**
 * Returns the URL of the page that offers the update. The configuration has each app store's URL twice, with keys that
 * differ only in case. Those with "URL" are for updates.
 */
function getStoreUrl({ parameters, serverUrl }: Context): string {
  const { iosStoreURL: iOS, androidStoreURL: Android } = parameters
  return { iOS, Android }[ClientNodeContext.os] || serverUrl
}

/**
 * How each event changes the state. "Available" has two meanings here: after UPDATE_AVAILABLE, the update is still
 * being downloaded. Only after that, `isUpdateAvailable` becomes true.
 */
const changesByEvent: Record<UpdateEvent, (state: State) => Partial<State>> = {
  [UpdateEvents.UPDATE_AVAILABLE]: () => ({
    isCheckingForUpdate: true,
    isDownloading: true,
    isUpdateAvailable: false,
  }),
  [UpdateEvents.UPDATE_DOWNLOADED]: ({ remindAt }) => ({
    isCheckingForUpdate: false,
    isDownloading: false,
    isDownloaded: true,
    isUpdateAvailable: remindAt <= Date.now(),
  }),
  [UpdateEvents.UPDATE_NOT_AVAILABLE]: ({ isDownloaded }) => ({
    isCheckingForUpdate: false,
    // An earlier check may have found an update. It is offered again, even if the user has postponed it.
    isUpdateAvailable: isDownloaded,
  }),
  [UpdateEvents.UPDATE_ERROR]: () => ({ isCheckingForUpdate: false }),
}

/** The messages for a check that the user has started, if there is no update to install. */
const messageKeysWithoutUpdate: Partial<Record<UpdateEvent, string>> = {
  [UpdateEvents.UPDATE_NOT_AVAILABLE]: 'UpdatesReminder.notAvailable',
  [UpdateEvents.UPDATE_ERROR]: 'UpdatesReminder.error',
}

/** Finds updates of the phone and desktop applications. The user can install or postpone them. */
export const UpdateStore = {
  state: (): State => ({
    remindAt: 0,
    isCheckingForUpdate: false,
    isUpdateAvailable: false,
    isDownloading: false,
    isDownloaded: false,
  }),
  getters: {
    isCheckingForUpdate: (state: State): boolean => state.isCheckingForUpdate,
    isUpdateAvailable: (state: State): boolean => state.isUpdateAvailable,
    isDownloading: (state: State): boolean => state.isDownloading,
  },
  mutations: {
    update(state: State, changes: Partial<State>): void {
      Object.assign(state, changes)
    },
  },
  actions: {
    /**
     * Returns undefined in the desktop application, which reports the result later as an event. By default, a failed
     * check returns "no update". An automatic check must not show an error to the user.
     */
    async checkForUpdates(
      store: Store,
      eventOnFailure: UpdateEvent = UpdateEvents.UPDATE_NOT_AVAILABLE,
    ): Promise<UpdateEvent | undefined> {
      store.commit('UpdateStore/update', { isCheckingForUpdate: true })
      if (ClientNodeContext.isElectron) {
        await store.dispatch('ElectronStore/checkForUpdates')
        return undefined
      }
      const context = store.getters['ContextStore/contextGetter']
      const event = await checkForNewerVersion(context, ClientNodeContext.os).catch(() => eventOnFailure)
      await store.dispatch('UpdateStore/processEvent', event)
      return event
    },
    /** Checks for updates every three hours. */
    async runAutoUpdater(store: Store): Promise<void> {
      UpdateScheduler.startAutoChecker(() => void store.dispatch('UpdateStore/checkForUpdates'))
      phoneShell.on('resume', UpdateScheduler.runAutoCheckIfDue)
    },
    async subscribeForElectronEvents(store: Store): Promise<void> {
      await store.dispatch('ElectronStore/subscribeForElectronEvents')
    },

    /** For a check that the user has started. Also shows a message if there is no update. */
    async manualCheckForUpdates(store: Store): Promise<void> {
      void store.dispatch('ManagePopupStore/startLoader')
      store.commit('UpdateStore/update', { remindAt: 0, isCheckingForUpdate: true })
      UpdateScheduler.clearScheduler('reminder')
      const event = ClientNodeContext.isElectron
        ? await store.dispatch('ElectronStore/manualCheckForUpdates')
        : await store.dispatch('UpdateStore/checkForUpdates', UpdateEvents.UPDATE_ERROR)
      void store.dispatch('ManagePopupStore/finishLoader')
      const messageKey = event && messageKeysWithoutUpdate[event]
      if (!messageKey) return
      await store.dispatch('ManagePopupStore/openErrorToaster', { text: localize(messageKey) })
    },

    /**
     * Updates the state after an event of the desktop application, or after a phone application has looked for updates.
     */
    async processEvent(store: Store, event: UpdateEvent): Promise<void> {
      if (ClientNodeContext.isElectron) await store.dispatch('ElectronStore/processEvent', event)
      if (event === UpdateEvents.UPDATE_ERROR) logger.error('The update failed')
      store.commit('UpdateStore/update', changesByEvent[event](store.state))
    },

    /** Installs the update. On phones, opens the app store instead. */
    async updateNow(store: Store): Promise<void> {
      await pauseNarration(store)
      if (ClientNodeContext.isElectron) {
        ElectronBridge.provokeUpdate()
        return
      }
      const url = getStoreUrl(store.getters['ContextStore/contextGetter'])
      await store.dispatch('ContextStore/openUrl', { url, openTarget: '_system' })
    },

    /** Postpones the update for a day. */
    async remindLater(store: Store): Promise<void> {
      const remindAt = Date.now() + AppConstants.DAY_IN_MS
      const checkAgain = (): void => {
        // Otherwise, the scheduler would repeat the check every day.
        UpdateScheduler.clearScheduler('reminder')
        void store.dispatch('UpdateStore/checkForUpdates')
      }
      UpdateScheduler.setScheduler('reminder', checkAgain, AppConstants.DAY_IN_MS)
      store.commit('UpdateStore/update', { remindAt, isUpdateAvailable: false })
    },
  },
}

declare module '@/core/store' {
  interface LateStoreModules {
    UpdateStore: typeof UpdateStore
  }
}
