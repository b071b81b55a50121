import { computed, onMounted, shallowRef, watch, type ComputedRef, type ShallowRef } from 'vue'
import type { ManagePublicationsState } from '@/core/constants/navigation/ManagePublicationsStates'
import { useAppStore } from '@/core/store'
import { LibrarySearcher, type SearcherValues } from '@/library/catalogue/LibrarySearcher'
import { CollectionRecord } from '@/library/records/CollectionRecord'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

interface PublicationList {
  publications: ComputedRef<PublicationRecord[]>
  /**
   * The collection that the user has opened, until `closeCollection` is called. After a new search, it is still set,
   * but the list shows the search results instead of its books.
   */
  openedCollection: Readonly<ShallowRef<PublicationRecord | undefined>>
  openCollection(collection: PublicationRecord): void
  closeCollection(): void
}

/** Lists the publications that a search finds. When the user opens a collection, lists its books instead. */
export function usePublicationList(
  managePublicationsState: ManagePublicationsState,
  getSearchValues: () => SearcherValues,
): PublicationList {
  const { getters, dispatch } = useAppStore()
  const openedCollection = shallowRef<PublicationRecord>()
  const collectionItems = shallowRef<PublicationRecord[]>()
  const searcher = computed(
    () => new LibrarySearcher({ ...getSearchValues(), state: managePublicationsState }),
  )

  watch(searcher, () => (collectionItems.value = undefined))
  onMounted(() => dispatch('LibraryStore/initState', { managePublicationsState, forceRemote: false }))

  return {
    publications: computed(
      () => collectionItems.value ?? getters['LibraryStore/searchPublications'](searcher.value),
    ),
    openedCollection,
    openCollection(collection) {
      openedCollection.value = collection
      collectionItems.value = collection instanceof CollectionRecord ? collection.items : []
    },
    closeCollection() {
      openedCollection.value = undefined
      collectionItems.value = undefined
    },
  }
}
