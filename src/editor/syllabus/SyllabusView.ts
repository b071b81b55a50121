import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { uuid } from '@/core/utilities/identifiers'
import { getTimeAfter } from '@/data/documents/getTimeAfter'
import { arrangeItems, type Arrangement } from '@/editor/arrangeItems'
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
  studyCourseItems: readonly SyllabusItem[]
  /** Outside the list when no item is selected. */
  indexSelectedItem = 0
  readingTime = 0
  difficulty = ''
  /** From a change until the server has it. */
  isUnsaved = false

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
    this.arrange(arrangeItems.insert(this.arrangement, createItem(stored, this.find)))
  }

  setIndexSelectedItem(id: string): void {
    this.indexSelectedItem = arrangeItems.findPlace(this.arrangement, id)
  }

  moveItemUp(id: string): void {
    this.arrange(arrangeItems.move(this.arrangement, id, 'up'))
  }

  moveItemDown(id: string): void {
    this.arrange(arrangeItems.move(this.arrangement, id, 'down'))
  }

  deleteItem(id: string): void {
    this.arrange(arrangeItems.remove(this.arrangement, id))
  }

  /** The whole course as it stands, with the time of this change. */
  toStored(): StoredSyllabus {
    const { name, description, readingTime, difficulty } = this
    const items = this.studyCourseItems.map((item) => item.toStored())
    const modifiedAt = getTimeAfter(this.stored.modifiedAt)
    this.stored = { ...this.stored, name, description, readingTime, difficulty, modifiedAt, items }
    return { ...this.stored, items }
  }

  /** A change that was made while this state was on its way is still unsaved. */
  noteStored({ modifiedAt }: StoredSyllabus): void {
    if (modifiedAt === this.stored.modifiedAt) this.isUnsaved = false
  }

  /** What others have made of it; the selection stays with its item. */
  show(course: StoredSyllabus): void {
    const selected = this.studyCourseItems[this.indexSelectedItem]
    this.stored = course
    this.updateMetaInfo(course)
    const items = course.items.map((item) => createItem(item, this.find))
    this.arrange({ items, selected: items.findIndex(({ id }) => id === selected?.id) })
  }

  private get arrangement(): Arrangement<SyllabusItem> {
    return { items: this.studyCourseItems, selected: this.indexSelectedItem }
  }

  private arrange({ items, selected }: Arrangement<SyllabusItem>): void {
    this.studyCourseItems = items
    this.indexSelectedItem = selected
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
