import { expect } from 'vitest'
import type { CreatedSession } from '../../sample/server/sessions/createSession'
import type { Device, DocumentsBackEnd } from './useDocumentsPage'
import type { StoredDocument } from '@/core/StoredDocument'

const describeRevisions = (documents: StoredDocument[]): string[] =>
  documents.map(({ _id, _rev, _conflicts }) => `${_id} ${_rev} ${_conflicts ?? ''}`)

/** Waits until the server and all devices have the same revisions without conflicts. Returns the documents. */
export async function waitForSync(
  server: Pick<DocumentsBackEnd, 'readDocuments'>,
  session: CreatedSession,
  devices: Device[],
  timeout = 20000,
): Promise<StoredDocument[]> {
  let documents: StoredDocument[] = []
  const compareRevisions = async () => {
    documents = await server.readDocuments(session)
    const onServer = describeRevisions(documents)
    const onDevices = await Promise.all(
      devices.map(async (device) => describeRevisions(await device.readDocuments())),
    )
    return {
      conflicts: documents.filter(({ _conflicts }) => _conflicts).length,
      onlyOnDevice: onDevices.flatMap((revisions) =>
        revisions.filter((revision) => !onServer.includes(revision)),
      ),
      onlyOnServer: onDevices.flatMap((revisions) =>
        onServer.filter((revision) => !revisions.includes(revision)),
      ),
    }
  }
  await expect
    .poll(compareRevisions, { timeout })
    .toEqual({ conflicts: 0, onlyOnDevice: [], onlyOnServer: [] })
  return documents
}
