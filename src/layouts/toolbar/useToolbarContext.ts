import { computed, onMounted, ref, type ComputedRef } from 'vue'
import { useRoute } from 'vue-router'
import { Brands } from '@/core/constants/application/Brands'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { useAppStore } from '@/core/store'
import { isCompilationOpen } from '@/layouts/toolbar/isCompilationOpen'
import type { ToolbarContext } from '@/layouts/toolbar/ToolbarContext'

const PAGES_WITH_OWN_TOOLBARS: unknown[] = [RouteNames.PRESENT_PUBLICATION, RouteNames.BLOG_ARTICLE]

export function useToolbarContext(): ComputedRef<ToolbarContext> {
  const store = useAppStore()
  const { getters } = store
  const route = useRoute()
  const isMounted = ref(false)

  onMounted(() => (isMounted.value = true))

  return computed(() => ({
    // Of the page on the screen: the store may hold the next one, which is still on its way.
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
    toolbarVisible: !PAGES_WITH_OWN_TOOLBARS.includes(route.name),
  }))
}
