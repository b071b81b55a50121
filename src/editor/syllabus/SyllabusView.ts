import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { uuid } from '@/core/utilities/identifiers'
import { laterThan } from '@/data/documents/laterThan'
import type { StoredSyllabus, StoredSyllabusItem } from '@/editor/syllabus/StoredSyllabus'
import { summarizeBooks } from '@/editor/syllabus/summarizeBooks'
import { SyllabusBook, type FindPublication } from '@/editor/syllabus/SyllabusBook'
import { SyllabusItem } from '@/editor/syllabus/SyllabusItem'
import { SyllabusItemTypes, type SyllabusItemType } from '@/editor/syllabus/SyllabusItemTypes'
import { SyllabusSection } from '@/editor/syllabus/SyllabusSection'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

export interface SyllabusEditInfo {
  name: string
  description: string
}

function createItem(stored: StoredSyllabusItem, find: FindPublication): SyllabusItem {
  if (stored.type === SyllabusItemTypes.BOOK) return new SyllabusBook(stored, find)
  return stored.type === SyllabusItemTypes.SECTION ? new SyllabusSection(stored) : new SyllabusItem(stored)
}

const describePublication = ({ id, type, bookId }: PublicationRecord): Partial<StoredSyllabusItem> =>
  type === PublicationTypes.STUDY_GUIDE ? { bookId, studyGuideId: id } : { bookId: id }

/** A study course while it is composed. Its methods change it in place, and whoever shows it sees that. */
export class SyllabusView {
  readonly id: string
  readonly author: string
  name: string
  description: string
  studyCourseItems: SyllabusItem[]
  /** Outside the list when no item is selected. */
  indexSelectedItem = 0
  readingTime = 0
  difficulty = ''

  constructor(
    private stored: StoredSyllabus,
    private readonly find: FindPublication,
  ) {
    this.id = stored.id
    this.author = stored.author
    this.name = stored.name
    this.description = stored.description
    this.studyCourseItems = stored.items.map((item) => createItem(item, find))
    this.summarize()
  }

  createSyllabusEditInfo(): SyllabusEditInfo {
    return { name: this.name, description: this.description }
  }

  updateMetaInfo({ name, description }: SyllabusEditInfo): void {
    this.name = name
    this.description = description
  }

  /** Right behind the selected item. */
  addStudyCourseItem(type: SyllabusItemType, publication?: PublicationRecord): void {
    const stored = { id: uuid(), type, ...(publication && describePublication(publication)) }
    const place = Math.min(this.indexSelectedItem + 1, this.studyCourseItems.length)
    this.studyCourseItems.splice(place, 0, createItem(stored, this.find))
    this.indexSelectedItem = place
    this.summarize()
  }

  setIndexSelectedItem(id: string): void {
    this.indexSelectedItem = this.findIndex(id)
  }

  moveItemUp(id: string): void {
    this.swapWithNext(this.findIndex(id) - 1)
  }

  moveItemDown(id: string): void {
    const index = this.findIndex(id)
    if (index >= 0) this.swapWithNext(index)
  }

  deleteItem(id: string): void {
    const index = this.findIndex(id)
    if (index < 0) return
    this.studyCourseItems.splice(index, 1)
    if (index <= this.indexSelectedItem) this.indexSelectedItem -= 1
    this.summarize()
  }

  /** The whole course as it stands, with the time of this change. */
  toStored(): StoredSyllabus {
    const { name, description, readingTime, difficulty } = this
    const items = this.studyCourseItems.map((item) => item.toStored())
    const modifiedAt = laterThan(this.stored.modifiedAt)
    this.stored = { ...this.stored, name, description, readingTime, difficulty, modifiedAt, items }
    return { ...this.stored, items }
  }

  private findIndex(id: string): number {
    return this.studyCourseItems.findIndex((item) => item.id === id)
  }

  private swapWithNext(index: number): void {
    const [item, next] = this.studyCourseItems.slice(Math.max(index, 0), index + 2)
    if (index < 0 || !item || !next) return
    this.studyCourseItems.splice(index, 2, next, item)
    if (this.indexSelectedItem === index) this.indexSelectedItem += 1
    else if (this.indexSelectedItem === index + 1) this.indexSelectedItem -= 1
    this.summarize()
  }

  private summarize(): void {
    const items = this.studyCourseItems
    Object.assign(this, summarizeBooks(items))
    const sections = items.flatMap((item, place) => (item instanceof SyllabusSection ? { item, place } : []))
    sections.forEach(({ item, place }, index) =>
      item.setSummary(index + 1, summarizeBooks(items.slice(place, sections[index + 1]?.place))),
    )
  }
}
