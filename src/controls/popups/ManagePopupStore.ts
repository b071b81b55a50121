import { closePopupsOnPageChange } from '@/controls/popups/closePopupsOnPageChange'
import { createUsageSuggestion } from '@/controls/popups/createUsageSuggestion'
import type { OpenedPopup, PopupRequest, PopupUpdate } from '@/controls/popups/PopupContexts'
import type { ToasterContext } from '@/controls/popups/toasters/ToasterContext'
import { PopupNames, type PopupName } from '@/core/constants/navigation/PopupNames'
import type { ActionStore } from '@/core/store'
import { localize } from '@/i18n/LocalizationService'
import { openUnsupportedBrowserPopup } from '@/platform/openUnsupportedBrowserPopup'

interface State {
  /** The open popups, in the order in which they were opened. */
  openedPopups: OpenedPopup[]
  /** Whether the loader is shown. */
  isLoading: boolean
}

interface CloseRequest {
  name?: PopupName
  /**
   * For the reader, which listens to `closePopup`. When certain popups close, it removes the selection and moves the
   * scrubber back to the spoken line. With `skipClosing`, it does neither.
   */
  data?: { skipClosing?: boolean }
}

interface MailErrorResponse {
  data?: { status?: string; text?: string } | null
}

type Store = ActionStore<State>

const findPopup = (state: State, name?: string): OpenedPopup | undefined =>
  state.openedPopups.find((popup) => popup.name === name)

function setPopupHidden(state: State, name: PopupName, popupHidden: boolean): void {
  const popup = findPopup(state, name)
  if (popup) popup.popupContext = { ...popup.popupContext, popupHidden }
}

/**
 * Opens and closes popups, toasters and the loader. `PopupHost` renders them: it reads the open popups from the state,
 * and listens to the actions for toasters and the loader. `start/popups.ts` lists the components.
 */
export const ManagePopupStore = {
  state: (): State => ({ openedPopups: [], isLoading: false }),
  getters: {
    getOpenedPopups: (state: State): OpenedPopup[] => state.openedPopups,
    isLoading: (state: State): boolean => state.isLoading,
    /** Without a name, returns whether any popup is open. */
    isPopupOpened:
      (state: State) =>
      (name?: PopupName | ''): boolean =>
        name ? findPopup(state, name) !== undefined : state.openedPopups.length > 0,
    isPopupHidden:
      (state: State) =>
      (name?: PopupName): boolean =>
        Boolean(findPopup(state, name)?.popupContext?.popupHidden),
    getPopupContext:
      (state: State) =>
      (name: PopupName): object | null =>
        findPopup(state, name)?.popupContext ?? null,
  },
  mutations: {
    setIsLoading(state: State, isLoading: boolean): void {
      state.isLoading = isLoading
    },
    addOpenedPopup(state: State, popup: OpenedPopup): void {
      if (!findPopup(state, popup.name)) state.openedPopups.push(popup)
    },
    removeFromOpenedPopup(state: State, { name }: { name?: PopupName }): void {
      state.openedPopups = state.openedPopups.filter((popup) => popup.name !== name)
    },
    hidePopupByName(state: State, name: PopupName): void {
      setPopupHidden(state, name, true)
    },
    unhidePopupByName(state: State, name: PopupName): void {
      setPopupHidden(state, name, false)
    },
    updatePopupContext(state: State, { name, popupContext }: PopupUpdate): void {
      const popup = findPopup(state, name)
      if (popup) popup.popupContext = popupContext
    },
  },
  actions: {
    async openPopup(store: Store, { name, popupContext, shown = true }: PopupRequest): Promise<void> {
      // Other popups stay hidden while a new user answers questions about themselves. The confirmation popup does not,
      // because navigation can be waiting for its answer.
      const isHiddenAtFirst =
        name !== PopupNames.CONFIRM_POPUP &&
        store.getters['ManagePopupStore/isPopupOpened'](PopupNames.USER_SEGMENTATION_POPUP)
      store.commit('ManagePopupStore/addOpenedPopup', {
        name,
        shown,
        popupContext: isHiddenAtFirst ? { ...popupContext, popupHidden: true } : popupContext,
      })
    },
    /**
     * Closes a popup. When the questions to a new user close, the first of the hidden popups appears. The others stay
     * hidden. After `closeLastPopup` has closed a popup, it shows the one that is then the last in the list.
     */
    async closePopup(store: Store, { name }: CloseRequest): Promise<void> {
      store.commit('ManagePopupStore/removeFromOpenedPopup', { name })
      if (name !== PopupNames.USER_SEGMENTATION_POPUP) return
      const hidden = store.state.openedPopups.find((popup) => popup.popupContext?.popupHidden)
      if (hidden) await store.dispatch('ManagePopupStore/unhidePopup', hidden.name)
    },
    /** Makes a popup invisible without closing it, so that its content stays as it is. */
    async hidePopup(store: Store, name: PopupName): Promise<void> {
      store.commit('ManagePopupStore/hidePopupByName', name)
    },
    async unhidePopup(store: Store, name: PopupName): Promise<void> {
      store.commit('ManagePopupStore/unhidePopupByName', name)
    },
    /** Closes all popups when their page closes. With `skipClosing`, the reader does not update the old page. */
    async closeAll(store: Store, { except = [] }: { except?: PopupName[] } = {}): Promise<void> {
      const names = store.state.openedPopups.map(({ name }) => name).filter((name) => !except.includes(name))
      const data = { skipClosing: true }
      await Promise.all(names.map((name) => store.dispatch('ManagePopupStore/closePopup', { name, data })))
    },
    /** Closes the popup that was opened last, and shows the one before it if that was hidden. */
    async closeLastPopup(store: Store): Promise<void> {
      const last = store.state.openedPopups.at(-1)
      if (!last) return
      await store.dispatch('ManagePopupStore/closePopup', { name: last.name })
      const next = store.state.openedPopups.at(-1)
      if (next?.popupContext?.popupHidden) await store.dispatch('ManagePopupStore/unhidePopup', next.name)
    },
    async updatePopupContext(store: Store, update: PopupUpdate): Promise<void> {
      store.commit('ManagePopupStore/updatePopupContext', update)
    },

    async startLoader(store: Store): Promise<void> {
      store.commit('ManagePopupStore/setIsLoading', true)
    },
    /**
     * Makes `PopupHost` hide the loader: immediately with `isImmediate`, otherwise after a second, in case something
     * else starts loading.
     */
    async finishLoader(store: Store, _options?: { isImmediate: boolean }): Promise<void> {
      store.commit('ManagePopupStore/setIsLoading', false)
    },

    // `PopupHost` reacts to these actions.
    async openToaster(_store: Store, _toaster: ToasterContext): Promise<void> {},
    async openSharedCompilationToaster(
      _store: Store,
      _toaster: { copied?: boolean; url?: string },
    ): Promise<void> {},
    async openReturnToCourseToaster(_store: Store, _toaster: { url: string; name: string }): Promise<void> {},
    async closeReturnToCourseToaster(_store: Store): Promise<void> {},
    async closeReturnToReadingToaster(_store: Store): Promise<void> {},

    // Not used at present.
    async openReturnToReadingToaster(_store: Store): Promise<void> {},
    async openAppMenu(_store: Store): Promise<void> {},
    async closeAppMenu(_store: Store): Promise<void> {},

    /** At present, errors look like other toasters. */
    async openErrorToaster(store: Store, toaster: ToasterContext): Promise<void> {
      await store.dispatch('ManagePopupStore/openToaster', toaster)
    },
    async openSuccessToaster(store: Store, toaster: ToasterContext): Promise<void> {
      await store.dispatch('ManagePopupStore/openToaster', { toasterIcon: 'ico-status-success', ...toaster })
    },
    async openSystemExceptionToaster(store: Store): Promise<void> {
      const text = localize('PresentSystemException.title')
      await store.dispatch('ManagePopupStore/openErrorToaster', { text })
    },
    async openSwitchCompilationToaster(store: Store, toaster: { compilationId: string }): Promise<void> {
      await store.dispatch('ManagePopupStore/openSuccessToaster', toaster)
    },

    /** Returns true, and shows an error, if the server refused to send the email. */
    async handleSendMailError(store: Store, response: MailErrorResponse): Promise<boolean> {
      const refusal = store.getters['ContextStore/getSharedErrorMessage']('sendEmailNotAllowed')
      if (response.data?.status !== 'ERROR' || response.data.text !== refusal) return false
      const text = localize('SendEmail.notAllowed.text')
      await store.dispatch('ManagePopupStore/openErrorToaster', { text })
      return true
    },
    /** Opens a popup that suggests a supported browser or the installation of the application. */
    async openUsageSuggestionPopup(store: Store): Promise<void> {
      const { parameters } = store.getters['ContextStore/contextGetter']
      const installers = store.getters['ContextStore/getArtifactUrlConfig']?.[parameters.brand]?.artifacts
      openUnsupportedBrowserPopup(createUsageSuggestion(parameters, installers))
    },
  },

  onViewEnd: closePopupsOnPageChange,
}

declare module '@/core/store' {
  interface StoreModules {
    ManagePopupStore: typeof ManagePopupStore
  }
}
