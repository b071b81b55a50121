import { expect } from 'vitest'
import type { CreatedSession } from '../../sample/server/sessions/createSession'
import type { Device, DocumentsBackEnd } from './useDocumentsPage'
import type { StoredDocument } from '@/core/StoredDocument'

const describe = (documents: StoredDocument[]): string[] =>
  documents.map(({ _id, _rev, _conflicts }) => `${_id} ${_rev} ${_conflicts ?? ''}`)

/** Waits until the server and the devices hold the same revisions, and none that conflicts; answers them. */
export async function waitForSync(
  server: Pick<DocumentsBackEnd, 'readDocuments'>,
  session: CreatedSession,
  devices: Device[],
  timeout = 20000,
): Promise<StoredDocument[]> {
  let documents: StoredDocument[] = []
  const compare = async () => {
    documents = await server.readDocuments(session)
    const sides = await Promise.all(devices.map((device) => device.readDocuments()))
    const expected = describe(documents)
    return {
      conflicts: documents.filter(({ _conflicts }) => _conflicts).length,
      differences: sides.flatMap((side) => describe(side).filter((line) => !expected.includes(line))),
      missing: sides.flatMap((side) => expected.filter((line) => !describe(side).includes(line))),
    }
  }
  await expect.poll(compare, { timeout }).toEqual({ conflicts: 0, differences: [], missing: [] })
  return documents
}
