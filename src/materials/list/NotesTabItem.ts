import type { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'

/** The notes of one chapter. */
export interface NoteGroup {
  chapterName: string
  annotations: AnnotationMaterial[]
}

export interface ChapterRow {
  type: 'chapterName'
  id: string
  chapterName: string
  /** The number of notes in this chapter. */
  chapterAnnNumber: number
  /** The number of chapters with notes. */
  chaptersNumber: number
  /** Whether the user has expanded this chapter. A single chapter always shows its notes, even if this is false. */
  isExpanded: boolean
}

interface AnnotationRow {
  type: 'annotation'
  id: string
  annotation: AnnotationMaterial
}

export type NotesTabItem = ChapterRow | AnnotationRow

/** Groups notes that are in the order of the text. Chapters with the same name become one group. */
export function groupByChapter(
  annotations: AnnotationMaterial[],
  getChapterName: (paragraphId: string) => string,
): NoteGroup[] {
  const groups = new Map<string, AnnotationMaterial[]>()
  for (const annotation of annotations) {
    const name = getChapterName(annotation.paragraphId)
    const group = groups.get(name)
    if (group) group.push(annotation)
    else groups.set(name, [annotation])
  }
  return [...groups].map(([chapterName, list]) => ({ chapterName, annotations: list }))
}

export const toAnnotationRow = (annotation: AnnotationMaterial): NotesTabItem => ({
  type: 'annotation',
  id: annotation.id,
  annotation,
})

/** Returns a row for each chapter, and the notes of the expanded one. A single chapter always shows its notes. */
export const buildChapterRows = (groups: NoteGroup[], expandedChapter: string | null): NotesTabItem[] =>
  groups.flatMap(({ chapterName, annotations }) => {
    const isExpanded = chapterName === expandedChapter
    const areNotesShown = isExpanded || groups.length === 1
    const header: ChapterRow = {
      type: 'chapterName',
      id: `chapter ${chapterName}`,
      chapterName,
      chapterAnnNumber: annotations.length,
      chaptersNumber: groups.length,
      isExpanded,
    }
    return [header, ...(areNotesShown ? annotations.map(toAnnotationRow) : [])]
  })
