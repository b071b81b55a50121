import type { CompilationsState } from '@/compilations/store/CompilationsState'
import type { ActionStore } from '@/core/readerStore'

/**
 * Whether the reader still shows this compilation. While an action waits, the user can open another one, which must not
 * receive the items or metadata of the first.
 */
export const isCompilationOpen = (
  { getters }: ActionStore<CompilationsState>,
  compilationId: string,
): boolean => getters['OpenParameterStore/getPublicationId'] === compilationId
