import { omit } from 'es-toolkit'
import type { DocumentContext } from '@/data/controllers/OfflineHandler'
import type { WriteResult } from '@/data/agent/AgentDatabase'
import { changeDocument } from '@/data/documents/changeDocument'
import { documentIds, documentPrefixes } from '@/data/documents/documentIds'
import { getTimeAfter } from '@/data/documents/getTimeAfter'
import { loadSingleDocument } from '@/data/documents/loadSingleDocument'
import { toWriteResult } from '@/data/documents/toWriteResult'
import type { FavouriteItem, FavouritePublicationsDocument } from '@/data/documents/UserDocuments'

type FavouritesRecord = Pick<
  FavouritePublicationsDocument,
  'type' | 'userId' | 'createdAt' | 'favouritePubsMap'
>
/** The fields that an edit can change. */
type EditableFields = Required<Pick<FavouritePublicationsDocument, 'favouritePubsMap' | 'removedAt'>>

const loadFavourites = ({ userRW, owner }: DocumentContext) =>
  loadSingleDocument<FavouritePublicationsDocument>(
    userRW,
    documentPrefixes.favouritePublications,
    documentIds.favouritePublications(owner),
  )

const toFavouritesRecord = (owner: string, stored: Partial<FavouritesRecord> = {}): FavouritesRecord => ({
  type: 'FavouritePublications',
  userId: stored.userId ?? owner,
  createdAt: stored.createdAt ?? Date.now(),
  favouritePubsMap: stored.favouritePubsMap ?? {},
})

/** `edit` returns only the fields that change. `changeDocument` keeps the others, for example `removedAt`. */
async function changeFavourites(
  context: DocumentContext,
  edit: (fields: EditableFields) => Partial<EditableFields>,
): Promise<WriteResult> {
  const { userRW, owner } = context
  // An older version of the application may have saved the document under another id, without `removedAt`. It can stay
  // there, because `loadFavourites` prefers the document that is saved here.
  const previous = await loadFavourites(context)
  const id = documentIds.favouritePublications(owner)
  const written = await changeDocument<FavouritePublicationsDocument>(userRW, id, (stored) => {
    const current = stored ?? previous
    const favourites = toFavouritesRecord(owner, current)
    return { ...favourites, ...edit({ ...favourites, removedAt: current?.removedAt ?? {} }) }
  })
  return toWriteResult(written)
}

/** The publications that the user has marked with a heart. */
export const FavouritePublications = {
  getFavouritePublications: async (_data: unknown, context: DocumentContext): Promise<FavouritesRecord> =>
    toFavouritesRecord(context.owner, await loadFavourites(context)),

  addPublicationToFavourites: (
    { id, type, addedAt }: Partial<FavouriteItem> & Pick<FavouriteItem, 'id' | 'type'>,
    context: DocumentContext,
  ): Promise<WriteResult> =>
    changeFavourites(context, ({ favouritePubsMap, removedAt }) => {
      // Must be later than the last removal. Otherwise the next merge would remove the publication again.
      const time = Math.max(addedAt ?? getTimeAfter(favouritePubsMap[id]?.addedAt), (removedAt[id] ?? 0) + 1)
      return { favouritePubsMap: { ...favouritePubsMap, [id]: { id, type, addedAt: time } } }
    }),

  removePublicationFromFavourites: (id: string, context: DocumentContext): Promise<WriteResult> =>
    changeFavourites(context, ({ favouritePubsMap, removedAt }) => ({
      favouritePubsMap: omit(favouritePubsMap, [id]),
      removedAt: { ...removedAt, [id]: getTimeAfter(favouritePubsMap[id]?.addedAt) },
    })),
}
