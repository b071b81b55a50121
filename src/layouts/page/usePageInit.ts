import { useRoute } from 'vue-router'
import { AppConstants } from '@/core/constants/AppConstants'
import type { ManagePublicationsState } from '@/core/constants/navigation/ManagePublicationsStates'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { hasStoreModule, useAppStore } from '@/core/store'

const ROUTES_WITH_CATALOGUE: string[] = [
  RouteNames.MANAGE_PUBLICATION,
  RouteNames.PRESENT_PUBLICATION,
  RouteNames.DEVELOP_LIBRARY_SET,
  RouteNames.STUDY_CLASS,
]

/**
 * Returns functions that prepare a page. At present, only the sign-in page uses them, and only those for the guest
 * class.
 */
export function usePageInit() {
  const store = useAppStore()
  const { getters, dispatch } = store
  const routeName = String(useRoute().name ?? '')
  const { classList } = document.documentElement

  return {
    /** For pages without a toolbar: removes the space that is reserved for it. */
    addGuestClass: (): void => classList.add(AppConstants.GUEST_AREA_CLASS),
    removeGuestClass: (): void => classList.remove(AppConstants.GUEST_AREA_CLASS),
    initZoom: (): Promise<void> => dispatch('ZoomStore/init'),

    /** Loads the part of the catalogue that contains the open book or compilation. */
    async initOpenedPublication(): Promise<void> {
      if (!hasStoreModule(store, 'OpenParameterStore')) return
      const type = store.getters['OpenParameterStore/getPublicationType']
      const isBookOrCompilation = type === PublicationTypes.BOOK || type === PublicationTypes.COMPILATION
      if (routeName !== RouteNames.PRESENT_PUBLICATION || !isBookOrCompilation) return
      await dispatch('LibraryStore/initStateByPublicationTypes', {
        publicationsTypes: [type],
        forceRemote: false,
      })
    },

    /** Loads the publications for these library view modes, on pages that show publications. */
    async initLibraryState(states: ManagePublicationsState[] = []): Promise<void> {
      if (!ROUTES_WITH_CATALOGUE.includes(getters['ContextStore/appState'] || routeName)) return
      await Promise.all(
        states.map((managePublicationsState) =>
          dispatch('LibraryStore/initState', { managePublicationsState, forceRemote: false }),
        ),
      )
    },
  }
}
