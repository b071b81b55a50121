import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { uuid } from '@/core/utilities/identifiers'
import { getTimeAfter } from '@/data/documents/getTimeAfter'
import { findItemIndex, insertItem, moveItem, removeItem, type ComposedList } from '@/editor/ComposedList'
import type { StoredSyllabus, StoredSyllabusItem } from '@/editor/syllabus/StoredSyllabus'
import { summarizeBooks } from '@/editor/syllabus/summarizeBooks'
import { SyllabusBook, type FindPublication } from '@/editor/syllabus/SyllabusBook'
import { SyllabusItem } from '@/editor/syllabus/SyllabusItem'
import { SyllabusItemTypes, type SyllabusItemType } from '@/editor/syllabus/SyllabusItemTypes'
import { SyllabusSection } from '@/editor/syllabus/SyllabusSection'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

/** The texts of a syllabus that an editor can change. */
export interface SyllabusEditInfo {
  name: string
  description: string
}

function createItem(stored: StoredSyllabusItem, findPublication: FindPublication): SyllabusItem {
  if (stored.type === SyllabusItemTypes.BOOK) return new SyllabusBook(stored, findPublication)
  return stored.type === SyllabusItemTypes.SECTION ? new SyllabusSection(stored) : new SyllabusItem(stored)
}

/** Returns the fields with which an item refers to a book or study guide. */
const getPublicationIds = ({ id, type, bookId }: PublicationRecord): Partial<StoredSyllabusItem> =>
  type === PublicationTypes.STUDY_GUIDE ? { bookId, studyGuideId: id } : { bookId: id }

/**
 * A syllabus that an editor is composing. Its methods change the object itself instead of creating a new one, because
 * the page keeps the object that it received when it opened.
 */
export class SyllabusView {
  readonly id: string
  readonly author: string
  name: string
  description: string
  /** The items of the syllabus, which is also called "study course". */
  studyCourseItems: readonly SyllabusItem[]
  /** The list may have no item with this index, for example -1. Then no item is selected. */
  indexSelectedItem = 0
  /** In ms. */
  readingTime = 0
  difficulty = ''
  /** True from a change until the server has saved it. */
  isUnsaved = false

  constructor(
    /** The version that was last loaded, merged or created for saving. */
    private latestVersion: StoredSyllabus,
    private readonly findPublication: FindPublication,
  ) {
    this.id = latestVersion.id
    this.author = latestVersion.author
    this.name = latestVersion.name
    this.description = latestVersion.description
    this.studyCourseItems = latestVersion.items.map((item) => createItem(item, findPublication))
    this.updateSummaries()
  }

  createSyllabusEditInfo(): SyllabusEditInfo {
    return { name: this.name, description: this.description }
  }

  updateMetaInfo({ name, description }: SyllabusEditInfo): void {
    this.name = name
    this.description = description
  }

  /** Inserts a new item after the selected one, and selects it. */
  addStudyCourseItem(type: SyllabusItemType, publication?: PublicationRecord): void {
    const stored = { id: uuid(), type, ...(publication && getPublicationIds(publication)) }
    this.setList(insertItem(this.getList(), createItem(stored, this.findPublication)))
  }

  setIndexSelectedItem(id: string): void {
    this.indexSelectedItem = findItemIndex(this.getList(), id)
  }

  moveItemUp(id: string): void {
    this.setList(moveItem(this.getList(), id, 'up'))
  }

  moveItemDown(id: string): void {
    this.setList(moveItem(this.getList(), id, 'down'))
  }

  deleteItem(id: string): void {
    this.setList(removeItem(this.getList(), id))
  }

  /** Creates the version to save, with the current contents and time. */
  createVersion(): StoredSyllabus {
    const { name, description, readingTime, difficulty } = this
    const items = this.studyCourseItems.map((item) => item.toStored())
    const modifiedAt = getTimeAfter(this.latestVersion.modifiedAt)
    const version = {
      ...this.latestVersion,
      name,
      description,
      readingTime,
      difficulty,
      modifiedAt,
      items,
    }
    this.latestVersion = version
    return version
  }

  /** Must be called when the server has saved a version. If there is a newer one, the syllabus stays unsaved. */
  handleSaved({ modifiedAt }: StoredSyllabus): void {
    if (modifiedAt === this.latestVersion.modifiedAt) this.isUnsaved = false
  }

  /**
   * Replaces the texts and items by those of another version. The selected item stays selected if it is still there.
   */
  showVersion(version: StoredSyllabus): void {
    const selectedItem = this.studyCourseItems[this.indexSelectedItem]
    this.latestVersion = version
    this.updateMetaInfo(version)
    const items = version.items.map((item) => createItem(item, this.findPublication))
    this.setList({ items, selectedIndex: items.findIndex(({ id }) => id === selectedItem?.id) })
  }

  private getList(): ComposedList<SyllabusItem> {
    return { items: this.studyCourseItems, selectedIndex: this.indexSelectedItem }
  }

  private setList({ items, selectedIndex }: ComposedList<SyllabusItem>): void {
    this.studyCourseItems = items
    this.indexSelectedItem = selectedIndex
    this.updateSummaries()
  }

  /** Updates the reading time and difficulty of the syllabus and of each section. */
  private updateSummaries(): void {
    const items = this.studyCourseItems
    Object.assign(this, summarizeBooks(items))
    // A section ends where the next one starts.
    const sections = items.flatMap((section, start) =>
      section instanceof SyllabusSection ? { section, start } : [],
    )
    sections.forEach(({ section, start }, index) => {
      const end = sections[index + 1]?.start
      section.setSummary(index + 1, summarizeBooks(items.slice(start, end)))
    })
  }
}
