import { registerStoreModule, useAppStore, type LateStoreName } from '@/core/store'
import type { RecordKind } from '@/editor/records/recordKinds'
import { useRecordStore, type RecordStore } from '@/editor/records/useRecordStore'
import { usePageHead } from '@/layouts/page/usePageHead'

/** Registers the store module that a page of records needs, and sets the head of the document. */
export function setUpRecordPage({ storeKeys, store }: RecordKind): RecordStore {
  registerStoreModule(useAppStore(), storeKeys.module as LateStoreName, store)
  usePageHead()
  return useRecordStore(storeKeys)
}
