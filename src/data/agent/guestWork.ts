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
  /** By which the document server knows the user; stored ids end in it. */
  owner: string
  userId: string
}

type OwnedDocument = StoredDocument & { userId?: string }

const isOf = (id: string, guest: string): boolean => id.endsWith(`_${guest}`) || id.endsWith(`-${guest}`)

/** Everywhere where it names its owner: at the end of the id, before that in ids such as "recentbook-ann", and in a field. */
function changeOwner(document: OwnedDocument, guest: string, { owner, userId }: NewOwner): OwnedDocument {
  const { _rev, ...content } = document
  const name = content.userId
  const renamed = name === guest ? owner : userId
  const id = removeIdSuffix(content._id, `_${guest}`)
  const ending = [name, guest].find((each) => each && id.endsWith(`-${each}`)) ?? ''
  const _id = ending ? removeIdSuffix(id, ending) + (ending === guest ? owner : userId) : id
  return { ...content, _id, ...(name !== undefined && { userId: renamed }) }
}

const readOptional = (pouch: Pouch, id: string): Promise<StoredDocument | undefined> =>
  pouch.get<StoredDocument>(id).catch((error) => {
    if (isNotFound(error)) return undefined
    throw error
  })

async function putAside(
  source: Pouch,
  aside: Pouch,
  id: string,
  guest: string,
  heir: NewOwner,
): Promise<void> {
  const document = await readOptional(source, id)
  if (!document) return
  const owned = changeOwner(document, guest, heir)
  const earlier = await readOptional(aside, owned._id)
  await aside.put(earlier ? mergeDocuments(earlier, owned) : owned)
  try {
    await source.remove(id, document._rev ?? '')
  } catch (error) {
    if (!isConflict(error)) throw error
    await putAside(source, aside, id, guest, heir)
  }
}

/**
 * Takes out of the guests' documents what these guests have made, so that nobody else meets it. It waits aside,
 * already under its new owner's name.
 */
export async function moveGuestWork(
  source: Pouch,
  aside: Pouch,
  guests: readonly string[],
  heir: NewOwner,
): Promise<void> {
  const { rows } = await source.allDocs()
  for (const { id } of rows) {
    const guest = guests.find((each) => isOf(id, each))
    if (guest) await putAside(source, aside, id, guest, heir)
  }
}

const isSettings = (document: StoredDocument): document is UserSettingsDocument =>
  document.type === 'userSettings'
const isActivity = (document: StoredDocument): document is UserActivityDocument =>
  document.type === 'userActivity'

/** What the account has chosen stands, and with it the time of that choice. */
function leaveOutChosen(guests: UserSettingsDocument, own: UserSettingsDocument): UserSettingsDocument {
  const leaveOut = <Value>(groups: Record<string, Record<string, Value>> = {}) =>
    mapValues(groups, (settings, group) => omit(settings, Object.keys(own.userSettings[group] ?? {})))
  const { userSettings, settingTimes } = guests
  return { ...guests, userSettings: leaveOut(userSettings), settingTimes: leaveOut(settingTimes) }
}

/** The goal of the account stands as well, and a guest takes nothing out of its favourites. */
function joinGuestDocument(
  own: StoredDocument,
  guests: StoredDocument & { removedAt?: object },
): StoredDocument {
  if (isSettings(own) && isSettings(guests)) return mergeDocuments(own, leaveOutChosen(guests, own))
  const joined = mergeDocuments(own, omit(guests, ['removedAt']))
  return isActivity(joined) && isActivity(own) ? Object.assign(joined, { settings: own.settings }) : joined
}

/** Brings what waits aside into the account; each document leaves when it stands there. Gives them as they stand. */
export async function mergeGuestWork(aside: Pouch, account: AgentDatabase): Promise<StoredDocument[]> {
  const { rows } = await aside.allDocs<StoredDocument>({ include_docs: true })
  const joined: StoredDocument[] = []
  for (const { doc } of rows) {
    if (!doc) continue
    const { _rev, ...guests } = doc
    const change = (own?: StoredDocument) => (own ? joinGuestDocument(own, guests) : guests)
    joined.push(await changeDocument<StoredDocument>(account, doc._id, change))
    await aside.remove(doc._id, doc._rev)
  }
  await aside.destroy()
  return joined
}
