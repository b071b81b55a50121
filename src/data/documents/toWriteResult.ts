import type { WriteResult } from '@/data/agent/AgentDatabase'
import type { StoredDocument } from '@/data/documents/UserDocuments'

export const toWriteResult = ({ _id, _rev = '' }: StoredDocument): WriteResult => ({
  ok: true,
  id: _id,
  rev: _rev,
})
