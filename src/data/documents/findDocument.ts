import type { StoredDocument } from '@/core/StoredDocument'
import type {
  FavouritePublicationsDocument,
  LibraryProgressDocument,
  RecentBookDocument,
  UserActivityDocument,
  UserSettingsDocument,
} from '@/data/documents/UserDocuments'

type SingleDocument =
  | FavouritePublicationsDocument
  | LibraryProgressDocument
  | RecentBookDocument
  | UserActivityDocument
  | UserSettingsDocument

/** The user's one document of a type. They come from outside of the types, each with its own name of its form. */
export const findDocument = <Type extends SingleDocument['type']>(
  documents: StoredDocument[],
  type: Type,
): Extract<SingleDocument, { type: Type }> | undefined =>
  documents.find(
    (document): document is Extract<SingleDocument, { type: Type }> =>
      document.type === type && !document._deleted,
  )
