import { useHead, type ReactiveHead } from '@unhead/vue'
import { createHead, renderDOMHead } from '@unhead/vue/client'
import { useRoute } from 'vue-router'
import { useAppStore } from '@/core/store'
import { getCommonHeadSettings } from '@/layouts/page/getCommonHeadSettings'

type CommonHead = ReturnType<typeof getCommonHeadSettings>

/** Drawn at once: a page must not appear in the direction of another language first. */
const documentHead = createHead({ render: renderDOMHead })

/** The head of the document while the page is shown; `extend` makes the page's own out of the common one. */
export function usePageHead(extend: (common: CommonHead) => ReactiveHead = (common) => common): void {
  const store = useAppStore()
  const routeName = String(useRoute().name ?? '')
  useHead(() => extend(getCommonHeadSettings(store, routeName)), { head: documentHead })
  void store.dispatch('LibraryStore/transformToClientData')
}
