import { computed, onMounted, shallowRef, watch, type ComputedRef, type ShallowRef } from 'vue'
import type { ManagePublicationsState } from '@/core/constants/navigation/ManagePublicationsStates'
import { useAppStore } from '@/core/store'
import { LibrarySearcher, type SearcherValues } from '@/library/catalogue/LibrarySearcher'
import { CollectionRecord } from '@/library/records/CollectionRecord'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

interface PublicationList {
  publications: ComputedRef<PublicationRecord[]>
  /** Whose items are listed, until something else is searched. */
  openedCollection: Readonly<ShallowRef<PublicationRecord | undefined>>
  openCollection(collection: PublicationRecord): void
  closeCollection(): void
}

/** What a search of the catalogue finds, or the items of a collection that was found. */
export function usePublicationList(
  managePublicationsState: ManagePublicationsState,
  getWanted: () => SearcherValues,
): PublicationList {
  const { getters, dispatch } = useAppStore()
  const openedCollection = shallowRef<PublicationRecord>()
  const items = shallowRef<PublicationRecord[]>()
  const searcher = computed(() => new LibrarySearcher({ ...getWanted(), state: managePublicationsState }))

  watch(searcher, () => (items.value = undefined))
  onMounted(() => dispatch('LibraryStore/initState', { managePublicationsState, forceRemote: false }))

  return {
    publications: computed(() => items.value ?? getters['LibraryStore/searchPublications'](searcher.value)),
    openedCollection,
    openCollection(collection) {
      openedCollection.value = collection
      items.value = collection instanceof CollectionRecord ? collection.items : []
    },
    closeCollection() {
      openedCollection.value = undefined
      items.value = undefined
    },
  }
}
