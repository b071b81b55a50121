import { readOwner, writeOwner } from '@/data/agent/documentOwner'
import type { Pouch } from '@/data/agent/loadPouch'

interface Claim {
  /** Opens a local database by its short name. */
  open: (name: string) => Pouch
  name: string
  owner: string
  isGuest: boolean
  /** Whether documents that name no owner are known to be those of another one. */
  isForeign: boolean
}

const isEmpty = async (pouch: Pouch): Promise<boolean> => Number((await pouch.info()).update_seq) === 0

/** No credentials go with the copy. */
const openCopy = ({ open }: Claim, owner: string): Pouch => open(`unsent_${owner}`)

async function takeBack(claim: Claim, documents: Pouch): Promise<void> {
  const copy = openCopy(claim, claim.owner)
  if (!(await isEmpty(copy))) await documents.replicate.from(copy)
  await copy.destroy()
}

/**
 * Makes the database that of this owner. What another registered owner left there, since it could not be sent,
 * is kept aside until that owner is back; guests share theirs, and their documents are told apart by their ids.
 */
export async function claimDocuments(claim: Claim): Promise<void> {
  const { open, name, owner, isGuest, isForeign } = claim
  const documents = open(name)
  const previous = await readOwner(documents)
  if (previous === owner) return
  if (isGuest && !isForeign) return writeOwner(documents, owner)

  if (previous && !isGuest) await documents.replicate.to(openCopy(claim, previous))
  await documents.destroy()
  const own = open(name)
  if (!isGuest) await takeBack(claim, own)
  await writeOwner(own, owner)
}
