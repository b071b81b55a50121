import type { StoredSyllabusItem } from '@/editor/syllabus/StoredSyllabus'
import { SyllabusItem } from '@/editor/syllabus/SyllabusItem'
import type { BooksSummary } from '@/editor/syllabus/summarizeBooks'

/** The texts of a section that an editor can change. */
export interface SectionEditInfo {
  title: string
  description: string
}

/** A heading in a syllabus, with the reading time and difficulty of the books between it and the next heading. */
export class SyllabusSection extends SyllabusItem {
  title: string
  description: string
  /** The number of the section, starting at 1. */
  indexLabel = 1
  /** In ms. */
  readingTime = 0
  difficulty = ''

  constructor(stored: StoredSyllabusItem) {
    super(stored)
    this.title = stored.title ?? ''
    this.description = stored.description ?? ''
  }

  createSectionEditInfo(): SectionEditInfo {
    return { title: this.title, description: this.description }
  }

  updateMetaInfo({ title, description }: SectionEditInfo): void {
    this.title = title
    this.description = description
  }

  setSummary(indexLabel: number, { readingTime, difficulty }: BooksSummary): void {
    this.indexLabel = indexLabel
    this.readingTime = readingTime
    this.difficulty = difficulty
  }

  override toStored(): StoredSyllabusItem {
    return { ...this.stored, ...this.createSectionEditInfo() }
  }
}
