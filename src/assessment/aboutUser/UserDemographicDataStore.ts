import { CountryList, type CountryRecord } from '@/assessment/aboutUser/CountryList'
import { VocabularyAssessmentService } from '@/assessment/VocabularyAssessmentService'
import { createFieldAccessors } from '@/core/createFieldAccessors'
import type { ActionStore, AppStore, ReadStore } from '@/core/readerStore'

interface UserData {
  birthYear: number | null
  language: string | null
  gender: string | null
  country: CountryRecord
}

interface State {
  countryList: CountryRecord[]
  userData: UserData
  /** True if the server is known to have the data. Null if it does not, or if the request has failed. */
  isDemographicDataSaved: true | null
}

type Store = ActionStore<State>

const MAX_AGE = 100

const { read, write } = createFieldAccessors<State>()

const createCountry = (country: Partial<CountryRecord> = {}): CountryRecord => ({
  countryCode: country.countryCode ?? null,
  flag: country.flag ?? null,
  name: country.name ?? null,
  nativeName: country.nativeName ?? null,
})

const createState = (): State => ({
  countryList: [],
  userData: { birthYear: null, language: null, gender: null, country: createCountry() },
  isDemographicDataSaved: null,
})

/**
 * The user's birth year, language, gender and country. The server can already store them, but there is no form for them
 * yet, so the application does not register this module. The form for new users uses `UserSegmentationDataStore`.
 */
export const UserDemographicDataStore = {
  state: createState,
  getters: {
    getCountryList: read('countryList'),
    getUserBirthYear: (state: State): number | null => state.userData.birthYear,
    getUserLanguage: (state: State): string | null => state.userData.language,
    getUserGender: (state: State): string | null => state.userData.gender,
    getUserCountry: (state: State): CountryRecord => state.userData.country,
    isDemographicDataSaved: read('isDemographicDataSaved'),
    getFlagUrl:
      (_state: State, store: ReadStore) =>
      (countryCode: string): string =>
        `${store.getters['ContextStore/getServerUrl']}country-flags/${countryCode.toLowerCase()}.svg`,
    /** The birth years that the user can choose, the latest first. */
    getBirthYearsRange: (): number[] =>
      Array.from({ length: MAX_AGE + 1 }, (_, age) => new Date().getFullYear() - age),
    isDemographicDataFilled: ({ userData }: State): boolean =>
      Boolean(userData.birthYear && userData.language && userData.gender && userData.country.countryCode),
  },
  mutations: {
    setCountryList: write('countryList'),
    setUserBirthYear(state: State, birthYear: number): void {
      state.userData.birthYear = birthYear
    },
    setUserLanguage(state: State, language: string): void {
      state.userData.language = language
    },
    setUserGender(state: State, gender: string): void {
      state.userData.gender = gender
    },
    setUserCountry(state: State, country?: Partial<CountryRecord>): void {
      state.userData.country = createCountry(country)
    },
    setIsDemographicDataSaved: write('isDemographicDataSaved'),
    resetStore(state: State): void {
      Object.assign(state, createState())
    },
  },
  actions: {
    async initCountryList(store: Store): Promise<void> {
      const getFlagUrl = store.getters['UserDemographicDataStore/getFlagUrl']
      const countries = CountryList.map((row) => ({ ...row, flag: getFlagUrl(row.countryCode ?? '') }))
      store.commit('UserDemographicDataStore/setCountryList', countries)
    },
    /** Looks up the user's country in the country list, which `initCountryList` must create first. */
    async initUserCountry(store: Store): Promise<void> {
      const code = await VocabularyAssessmentService.getUserCountryCode()
      if (!code || code === 'Unrecognized') return
      const country = store.state.countryList.find(({ countryCode }) => countryCode === code)
      store.commit('UserDemographicDataStore/setUserCountry', country)
    },
    async saveDemographicData(store: Store): Promise<void> {
      if (!store.getters['UserDemographicDataStore/isDemographicDataFilled']) return
      const { userData } = store.state
      const isSaved = await VocabularyAssessmentService.saveDemographicData({
        userData: { ...userData, countryCode: userData.country.countryCode },
      })
      if (isSaved) store.commit('UserDemographicDataStore/setIsDemographicDataSaved', true)
    },
    async fetchIsDemographicDataSaved(store: Store): Promise<void> {
      const isSaved = await VocabularyAssessmentService.fetchIsDemographicDataSaved()
      if (isSaved) store.commit('UserDemographicDataStore/setIsDemographicDataSaved', true)
    },
  },
  onSignOut(store: AppStore): void {
    store.commit('UserDemographicDataStore/resetStore')
  },
}

// Only declares the types of the keys. As explained above, the module is not registered.
declare module '@/core/store' {
  interface LateStoreModules {
    UserDemographicDataStore: typeof UserDemographicDataStore
  }
}
