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

/** Finds a document by its type. Only for types of which each user has one document. */
export const findDocument = <Type extends SingleDocument['type']>(
  documents: StoredDocument[],
  type: Type,
): Extract<SingleDocument, { type: Type }> | undefined =>
  documents.find(
    (document): document is Extract<SingleDocument, { type: Type }> =>
      document.type === type && !document._deleted,
  )
