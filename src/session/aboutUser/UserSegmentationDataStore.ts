import { getLogger } from '@/core/logging/Logger'
import type { ActionStore, AppStore, ReadStore } from '@/core/store'
import { localize } from '@/i18n/LocalizationService'
import { FormValidators } from '@/session/FormValidators'
import { UserSegmentationDataService } from '@/session/UserSegmentationDataService'

interface State {
  /** The language is in lower case here, and in upper case on the server. */
  segmentationData: { roles: string[]; ageRange: number[]; language: string }
}

type Store = ActionStore<State>

// The logs use this name, although `UserDemographicDataStore` is another module.
const logger = getLogger('UserDemographicDataStore')

const createState = (): State => ({ segmentationData: { roles: [], ageRange: [], language: '' } })

/** The user's role, age and language while they are edited. The saved answers are in `UserStore`. */
export const UserSegmentationDataStore = {
  state: createState,
  getters: {
    getUserRoles: (state: State): string[] => state.segmentationData.roles,
    getUserAgeRange: (state: State): number[] => state.segmentationData.ageRange,
    getUserLanguage: (state: State): string => state.segmentationData.language,
    getUserSegmentationData: (state: State): State['segmentationData'] => state.segmentationData,
    /** Returns the browser's language if the translator supports it, otherwise English. */
    getGuessedLanguage(_state: State, store: ReadStore): string {
      const code = navigator.language.slice(0, 2)
      return store.getters['WikiStore/translatorLanguages'].some(({ language }) => language === code)
        ? code
        : 'en'
    },
    isComplete: ({ segmentationData: { roles, ageRange, language } }: State): boolean =>
      roles.length > 0 && ageRange.length > 0 && language !== '',
  },
  mutations: {
    setUserRoles(state: State, roles: string[] = []): void {
      state.segmentationData.roles = roles
    },
    setUserAgeRange(state: State, ageRange: number[] = []): void {
      state.segmentationData.ageRange = ageRange
    },
    setUserLanguage(state: State, language: string): void {
      state.segmentationData.language = language
    },
    resetStore(state: State): void {
      Object.assign(state, createState())
    },
  },
  actions: {
    /**
     * Loads the saved data. Returns false if it was not loaded, but another attempt can succeed. Fields that differ from
     * `before` were changed by the user in the meantime, and stay.
     */
    async initUserSegmentationData(
      store: Store,
      before = { ...store.state.segmentationData },
    ): Promise<boolean> {
      const isLoaded = await store.dispatch('UserStore/fetchUserSegmentationData')
      const { roles, ageRange, language } = store.getters['UserStore/getUserSegmentationData'] ?? {}
      const current = store.state.segmentationData
      if (current.roles === before.roles) store.commit('UserSegmentationDataStore/setUserRoles', roles)
      if (current.ageRange === before.ageRange)
        store.commit('UserSegmentationDataStore/setUserAgeRange', ageRange)
      if (current.language !== before.language) return isLoaded
      if (language) store.commit('UserSegmentationDataStore/setUserLanguage', language.toLowerCase())
      else await store.dispatch('UserSegmentationDataStore/initUserLanguage')
      return isLoaded
    },
    /** Selects the user's probable language, unless a language is already selected. */
    async initUserLanguage(store: Store): Promise<void> {
      const guessedLanguage = store.getters['UserSegmentationDataStore/getGuessedLanguage']
      const language = store.state.segmentationData.language.toLowerCase() || guessedLanguage
      store.commit('UserSegmentationDataStore/setUserLanguage', language)
    },
    /** Saves only the role, age and language. `saveOnboardData` also saves the other answers of the form. */
    async saveSegmentationData(store: Store): Promise<void> {
      const { roles, ageRange, language } = store.state.segmentationData
      await UserSegmentationDataService.persistUserSegmentationData({
        roles,
        ageRange,
        language: language.toUpperCase(),
        userId: store.getters['UserStore/getUserId'],
      })
    },
    /**
     * Saves all answers, including the name and the language for translations. Returns whether that has succeeded, and
     * shows an error message if not.
     */
    async saveOnboardData(store: Store): Promise<boolean> {
      const { name } = store.getters['UserStore/getTempUserData']
      try {
        await store.dispatch('WikiStore/addTranslation', {
          targetLang: store.state.segmentationData.language,
        })
        await store.dispatch('UserSegmentationDataStore/saveSegmentationData')
        await store.dispatch('UserStore/fetchUserSegmentationData')
        // On the account page, the name has its own button for saving, so it may still be invalid here.
        if (name && FormValidators.isNameValid(name))
          await store.dispatch('UserStore/persistPersonalProfile', { name })
        return true
      } catch (error) {
        logger.error(`Error occurred during saving user segmentation data ${error}`)
        await store.dispatch('ManagePopupStore/openErrorToaster', { text: localize('Onboarding.Save.error') })
        return false
      }
    },
  },
  onSignOut(store: AppStore): void {
    store.commit('UserSegmentationDataStore/resetStore')
  },
}

declare module '@/core/store' {
  interface StoreModules {
    UserSegmentationDataStore: typeof UserSegmentationDataStore
  }
}
