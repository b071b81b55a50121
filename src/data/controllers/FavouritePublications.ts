import { omit } from 'es-toolkit'
import type { DocumentContext } from '@/data/controllers/OfflineHandler'
import type { WriteResult } from '@/data/agent/AgentDatabase'
import { changeDocument } from '@/data/documents/changeDocument'
import { documentIds, documentPrefixes } from '@/data/documents/documentIds'
import { getTimeAfter } from '@/data/documents/getTimeAfter'
import { loadSingleDocument } from '@/data/documents/loadSingleDocument'
import { toWriteResult } from '@/data/documents/toWriteResult'
import type { FavouriteItem, FavouritePublicationsDocument } from '@/data/documents/UserDocuments'

type Favourites = Pick<FavouritePublicationsDocument, 'type' | 'userId' | 'createdAt' | 'favouritePubsMap'>
type Content = Required<Pick<FavouritePublicationsDocument, 'favouritePubsMap' | 'removedAt'>>

const readFavourites = ({ userRW, owner }: DocumentContext) =>
  loadSingleDocument<FavouritePublicationsDocument>(
    userRW,
    documentPrefixes.favouritePublications,
    documentIds.favouritePublications(owner),
  )

const createFavourites = (owner: string, stored: Partial<Favourites> = {}): Favourites => ({
  type: 'FavouritePublications',
  userId: stored.userId ?? owner,
  createdAt: stored.createdAt ?? Date.now(),
  favouritePubsMap: stored.favouritePubsMap ?? {},
})

async function change(
  place: DocumentContext,
  edit: (content: Content) => Partial<Content>,
): Promise<WriteResult> {
  const { userRW, owner } = place
  const previous = await readFavourites(place)
  const id = documentIds.favouritePublications(owner)
  const written = await changeDocument<FavouritePublicationsDocument>(userRW, id, (stored) => {
    const known = stored ?? previous
    const favourites = createFavourites(owner, known)
    return { ...favourites, ...edit({ ...favourites, removedAt: known?.removedAt ?? {} }) }
  })
  return toWriteResult(written)
}

/** The publications that the user has marked with a heart. */
export const FavouritePublications = {
  getFavouritePublications: async (_data: unknown, place: DocumentContext): Promise<Favourites> =>
    createFavourites(place.owner, await readFavourites(place)),

  addPublicationToFavourites: (
    { id, type, addedAt }: Partial<FavouriteItem> & Pick<FavouriteItem, 'id' | 'type'>,
    place: DocumentContext,
  ): Promise<WriteResult> =>
    change(place, ({ favouritePubsMap, removedAt }) => {
      const time = Math.max(addedAt ?? getTimeAfter(favouritePubsMap[id]?.addedAt), (removedAt[id] ?? 0) + 1)
      return { favouritePubsMap: { ...favouritePubsMap, [id]: { id, type, addedAt: time } } }
    }),

  removePublicationFromFavourites: (id: string, place: DocumentContext): Promise<WriteResult> =>
    change(place, ({ favouritePubsMap, removedAt }) => ({
      favouritePubsMap: omit(favouritePubsMap, [id]),
      removedAt: { ...removedAt, [id]: getTimeAfter(favouritePubsMap[id]?.addedAt) },
    })),
}
