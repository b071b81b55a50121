import { computed, type ComputedRef } from 'vue'
import { useRoute } from 'vue-router'
import { useAppStore } from '@/core/store'
import { getUserPhotoUrl } from '@/layouts/getUserPhotoUrl'
import type { MenuContext } from '@/layouts/menu/MenuContext'

export function useMenuContext(): ComputedRef<MenuContext> {
  const store = useAppStore()
  const { getters } = store
  const route = useRoute()

  return computed(() => {
    const { name, email } = getters['UserStore/getUser']
    return {
      currentRouteName: String(route.name),
      appState: getters['ContextStore/appState'],
      isNarrow: getters['MediaDetectorStore/mediaSize'].narrow,
      isGuestUser: getters['UserStore/isGuestUser'],
      isAdmin: getters['UserStore/isUserAdmin'],
      isEditor: getters['UserStore/isUserEditor'],
      userName: name,
      userDescription: email,
      userPicture: getUserPhotoUrl(store),
      isOnline: getters['ContextStore/isOnline'],
      brand: getters['ContextStore/brand'],
      appMode: getters['ContextStore/appModeGetter'],
      isNative: getters['ContextStore/isNative'],
      isDevice: getters['ContextStore/isDevice'],
      isLibrarySetSupported: getters['ContextStore/isLibrarySetSupported'],
      isLibrarySetMissing: Boolean(
        getters['LibraryStore/getAllLibrarySet'] && !getters['LibraryStore/getLibrarySet'],
      ),
      hasRecentItem: Boolean(getters['RecentBookStore/getLastRecentBookItem']),
    }
  })
}
