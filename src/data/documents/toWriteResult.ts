import type { StoredDocument } from '@/core/StoredDocument'
import type { WriteResult } from '@/data/agent/AgentDatabase'

export const toWriteResult = ({ _id, _rev = '' }: StoredDocument): WriteResult => ({
  ok: true,
  id: _id,
  rev: _rev,
})
