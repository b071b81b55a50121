import { computed, onMounted, ref, type ComputedRef } from 'vue'
import { useRoute } from 'vue-router'
import { Brands } from '@/core/constants/application/Brands'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { useAppStore } from '@/core/store'
import { isCompilationOpen } from '@/layouts/toolbar/isCompilationOpen'
import type { ToolbarContext } from '@/layouts/toolbar/ToolbarContext'

const ROUTES_WITH_OWN_TOOLBARS: unknown[] = [RouteNames.PRESENT_PUBLICATION, RouteNames.BLOG_ARTICLE]

/**
 * Returns the values that determine which items the toolbar shows. Until the toolbar is mounted, they describe a guest
 * and a screen of unknown width.
 */
export function useToolbarContext(): ComputedRef<ToolbarContext> {
  const store = useAppStore()
  const { getters } = store
  const route = useRoute()
  const isMounted = ref(false)

  onMounted(() => (isMounted.value = true))

  return computed(() => ({
    // Not `ContextStore/appState`, which already changes when the next page starts to load.
    appState: String(route.name ?? ''),
    mediaSize: isMounted.value ? getters['MediaDetectorStore/mediaSize'] : {},
    isGuestUser: !isMounted.value || getters['UserStore/isGuestUser'],
    isLoggedIn: isMounted.value && getters['UserStore/isLoggedIn'],
    isDevice: getters['ContextStore/isDevice'],
    isEditor: getters['ContextStore/isEditorApp'],
    isBlog: getters['ContextStore/isBlogApp'],
    isVorla: getters['ContextStore/brand'] === Brands.VORLA,
    isActivityGoalEnabled: getters['ContextStore/isActivityGoalEnabled'],
    isCompilationOpen: isCompilationOpen(store),
    isPresentPublicationMounted: getters['ContextStore/getIsPresentPublicationMounted'],
    toolbarVisible: !ROUTES_WITH_OWN_TOOLBARS.includes(route.name),
  }))
}
