import { useHead, type ReactiveHead } from '@unhead/vue'
import { createHead, renderDOMHead } from '@unhead/vue/client'
import { useRoute } from 'vue-router'
import { useAppStore } from '@/core/store'
import { getCommonHeadSettings } from '@/layouts/page/getCommonHeadSettings'

type CommonHead = ReturnType<typeof getCommonHeadSettings>

/**
 * Updates the `<head>` and the attributes of `<html>` without delay. Otherwise a page would first appear in the text
 * direction of the previous language.
 */
const documentHead = createHead({ render: renderDOMHead })

/**
 * Sets the title, the head tags and the attributes of `<html>` and `<body>` while the page is open. `extend` receives
 * the settings that all pages share, and returns those of this page.
 */
export function usePageHead(extend: (common: CommonHead) => ReactiveHead = (common) => common): void {
  const store = useAppStore()
  const routeName = String(useRoute().name ?? '')
  useHead(() => extend(getCommonHeadSettings(store, routeName)), { head: documentHead })
  // Each page sorts the catalogue when it opens, if it has changed.
  void store.dispatch('LibraryStore/transformToClientData')
}
