import { mapValues, omit } from 'es-toolkit'
import type { StoredDocument } from '@/core/StoredDocument'
import type { AgentDatabase } from '@/data/agent/AgentDatabase'
import { isConflict, isNotFound } from '@/data/agent/agentFailures'
import { removeIdSuffix } from '@/data/agent/idSuffix'
import type { Pouch } from '@/data/agent/loadPouch'
import { changeDocument } from '@/data/documents/changeDocument'
import { mergeDocuments } from '@/data/documents/mergeDocuments'
import type { UserActivityDocument, UserSettingsDocument } from '@/data/documents/UserDocuments'

export interface NewOwner {
  /** The user's name on the document server. The stored ids end with it. */
  owner: string
  userId: string
}

type OwnedDocument = StoredDocument & { userId?: string }

const isOwnedBy = (id: string, guest: string): boolean => id.endsWith(`_${guest}`) || id.endsWith(`-${guest}`)

/**
 * Assigns a document to the new owner, and removes its revision. The guest can occur in three places:
 *
 * - After "_" at the end of the id, as in "tags-1_gus". This suffix is only removed. `AgentDatabase` adds the suffix of
 *   the new owner when it saves the document.
 * - After "-" in the id, as in "recentbook-gus". This can be the guest's name or user id, and is replaced.
 * - In the field `userId`, which is also replaced.
 */
function changeOwner(document: OwnedDocument, guest: string, { owner, userId }: NewOwner): OwnedDocument {
  const { _rev, ...content } = document
  const replaceId = (oldId: string): string => (oldId === guest ? owner : userId)
  const id = removeIdSuffix(content._id, `_${guest}`)
  const oldEnding = [content.userId, guest].find((each) => each && id.endsWith(`-${each}`))
  return {
    ...content,
    _id: oldEnding ? removeIdSuffix(id, oldEnding) + replaceId(oldEnding) : id,
    ...(content.userId !== undefined && { userId: replaceId(content.userId) }),
  }
}

const loadIfExists = (pouch: Pouch, id: string): Promise<StoredDocument | undefined> =>
  pouch.get<StoredDocument>(id).catch((error) => {
    if (isNotFound(error)) return undefined
    throw error
  })

async function moveDocument(
  source: Pouch,
  target: Pouch,
  id: string,
  guest: string,
  newOwner: NewOwner,
): Promise<void> {
  const document = await loadIfExists(source, id)
  if (!document) return
  const ownedDocument = changeOwner(document, guest, newOwner)
  const existing = await loadIfExists(target, ownedDocument._id)
  await target.put(existing ? mergeDocuments(existing, ownedDocument) : ownedDocument)
  try {
    await source.remove(id, document._rev ?? '')
  } catch (error) {
    // The document was changed while it was copied, so it is copied again and merged with the first copy.
    if (!isConflict(error)) throw error
    await moveDocument(source, target, id, guest, newOwner)
  }
}

/**
 * Moves the documents of these guests to another database, and assigns them to the new owner. Other users of the
 * device no longer see them.
 */
export async function moveGuestDocuments(
  source: Pouch,
  target: Pouch,
  guests: readonly string[],
  newOwner: NewOwner,
): Promise<void> {
  const { rows } = await source.allDocs()
  for (const { id } of rows) {
    const guest = guests.find((each) => isOwnedBy(id, each))
    if (guest) await moveDocument(source, target, id, guest, newOwner)
  }
}

const isSettings = (document: StoredDocument): document is UserSettingsDocument =>
  document.type === 'userSettings'
const isActivity = (document: StoredDocument): document is UserActivityDocument =>
  document.type === 'userActivity'

/**
 * Removes the guest's values of settings that the account has, too. The account keeps its own values, even if they are
 * older.
 */
function removeExistingSettings(
  guestSettings: UserSettingsDocument,
  accountSettings: UserSettingsDocument,
): UserSettingsDocument {
  const removeExisting = <Value>(groups: Record<string, Record<string, Value>> = {}) =>
    mapValues(groups, (settings, group) =>
      omit(settings, Object.keys(accountSettings.userSettings[group] ?? {})),
    )
  return {
    ...guestSettings,
    userSettings: removeExisting(guestSettings.userSettings),
    settingTimes: removeExisting(guestSettings.settingTimes),
  }
}

/** Merges like `mergeDocuments`, but keeps the account's settings, daily goal and favourites. */
function mergeGuestDocument(
  accountDocument: StoredDocument,
  guestDocument: StoredDocument & { removedAt?: object },
): StoredDocument {
  if (isSettings(accountDocument) && isSettings(guestDocument)) {
    return mergeDocuments(accountDocument, removeExistingSettings(guestDocument, accountDocument))
  }
  // Without `removedAt`, favourites that the guest has removed remain in the account.
  const merged = mergeDocuments(accountDocument, omit(guestDocument, ['removedAt']))
  return isActivity(merged) && isActivity(accountDocument)
    ? Object.assign(merged, { settings: accountDocument.settings })
    : merged
}

/**
 * Merges the moved documents of guests with those of the account. Each one is deleted after it was saved in the
 * account. Returns the merged documents.
 */
export async function mergeGuestDocuments(
  guestWork: Pouch,
  account: AgentDatabase,
): Promise<StoredDocument[]> {
  const { rows } = await guestWork.allDocs<StoredDocument>({ include_docs: true })
  const mergedDocuments: StoredDocument[] = []
  for (const { doc } of rows) {
    if (!doc) continue
    const { _rev, ...guestDocument } = doc
    const change = (accountDocument?: StoredDocument) =>
      accountDocument ? mergeGuestDocument(accountDocument, guestDocument) : guestDocument
    mergedDocuments.push(await changeDocument<StoredDocument>(account, doc._id, change))
    await guestWork.remove(doc._id, doc._rev)
  }
  await guestWork.destroy()
  return mergedDocuments
}
