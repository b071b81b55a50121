import { registerStoreModule, useAppStore, type LateStoreName } from '@/core/store'
import type { RecordKind } from '@/editor/records/recordKinds'
import { useRecordDesk, type RecordDesk } from '@/editor/records/useRecordDesk'
import { usePageHead } from '@/layouts/page/usePageHead'

/** The first thing that a page of records does: its store comes with it. */
export function openRecordPage({ keys, store }: RecordKind): RecordDesk {
  registerStoreModule(useAppStore(), keys.module as LateStoreName, store)
  usePageHead()
  return useRecordDesk(keys)
}
