import type { CompilationDocument, CompilationItemDocument } from '@/data/documents/UserDocuments'

export const hasNarration = ({ audio, alignment }: Partial<CompilationItemDocument>): boolean =>
  Boolean(audio && alignment?.[0] && Object.keys(alignment[0]).length)

/** Returns the fields of a compilation that depend on its items. */
export const summarizeCompilation = (
  items: readonly CompilationItemDocument[],
): Pick<CompilationDocument, 'wordsCount' | 'audio'> => ({
  wordsCount: items.reduce((sum, { wordsCount }) => sum + (wordsCount ?? 0), 0),
  audio: items.some(hasNarration),
})
