import { loadOwnerDocument, saveOwner } from '@/data/agent/documentOwner'
import type { Pouch } from '@/data/agent/loadPouch'

interface Claim {
  /** Opens a local database by its short name. */
  open: (name: string) => Pouch
  name: string
  owner: string
  isGuest: boolean
  /** Whether documents that name no owner are known to be those of another one. */
  isForeign: boolean
  /** Ends the work of other tabs on the documents of that owner. */
  dismiss: (owner: string) => void
}

const isEmpty = async (pouch: Pouch): Promise<boolean> => Number((await pouch.info()).update_seq) === 0

/** Where the documents of an owner wait for him. */
export const getUnsentDatabaseName = (owner: string): string => `unsent_${owner}`

/** No credentials go with the copy. */
const openCopy = ({ open }: Claim, owner: string): Pouch => open(getUnsentDatabaseName(owner))

/** The device may fail between any two of these steps: the copy goes when everything stands, and not before. */
async function takeBack(claim: Claim, documents: Pouch): Promise<void> {
  const { owner } = claim
  await saveOwner(documents, owner, true)
  const copy = openCopy(claim, owner)
  if (!(await isEmpty(copy))) await documents.replicate.from(copy)
  await saveOwner(documents, owner)
  await copy.destroy()
}

/**
 * Makes the database that of this owner. What another registered owner left there, since it could not be sent,
 * is kept aside until that owner is back; guests share theirs, and their documents are told apart by their ids.
 */
export async function switchDatabaseOwner(claim: Claim): Promise<void> {
  const { open, name, owner, isGuest, isForeign, dismiss } = claim
  const documents = open(name)
  const mark = await loadOwnerDocument(documents)
  if (mark?.owner === owner && !mark.isIncomplete) return
  if (isGuest && !isForeign) return saveOwner(documents, owner)

  const isOwn = mark ? mark.owner === owner : !isForeign
  if (!isOwn) {
    if (mark && !isGuest) {
      dismiss(mark.owner)
      await documents.replicate.to(openCopy(claim, mark.owner))
    }
    await documents.destroy()
  }
  const own = isOwn ? documents : open(name)
  return isGuest ? saveOwner(own, owner) : takeBack(claim, own)
}
