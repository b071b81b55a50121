import { shallowRef, triggerRef } from 'vue'
import { useAppStore } from '@/core/readerStore'
import { createQueue } from '@/core/utilities/createQueue'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { normalizeForFilter } from '@/materials/list/NoteFilter'
import { toPlainText } from '@/materials/records/toPlainText'
import type { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'
import type { HighlightedQuote } from '@/materials/records/HighlightedQuote'

const MAX_PARAGRAPHS_PER_REQUEST = 200
/** In ms. Work that takes longer is interrupted, so that the browser can render a frame. */
const MAX_SLICE_TIME = 8

interface LocatedNote {
  annotation: AnnotationMaterial
  /** The index of its paragraph in the book. */
  index: number
}

/** Groups the notes whose paragraphs are loaded with the same request. */
export function groupByRequest(notes: LocatedNote[]): LocatedNote[][] {
  const groups: LocatedNote[][] = []
  for (const note of notes.toSorted((one, other) => one.index - other.index)) {
    const group = groups.at(-1)
    if (group?.[0] && note.index - group[0].index < MAX_PARAGRAPHS_PER_REQUEST) group.push(note)
    else groups.push([note])
  }
  return groups
}

/**
 * The texts of notes and of their quotes, for the list of notes and its filter. Call `loadQuotes` before you read a
 * quote: only the paragraphs around the reading position are loaded with the book, and the others are requested here.
 */
export function useNoteTexts(bookId: string) {
  const store = useAppStore()
  const { getters } = store
  /** By annotation id. */
  const quotes = shallowRef(new Map<string, HighlightedQuote>())
  /** The texts of notes by their markup, normalized for the filter. */
  const noteTexts = new Map<string, string>()
  /** The texts of quotes by annotation id, normalized for the filter. */
  const quoteTexts = new Map<string, string>()
  const enqueue = createQueue()

  const isParagraphMissing = ({ annotation }: LocatedNote): boolean =>
    getters['BookStore/getPublicationParaMeta'](annotation.paragraphId)?.paragraph === undefined

  /** Loads all paragraphs from the first to the last missing one with a single request. */
  async function loadParagraphs(group: LocatedNote[]): Promise<void> {
    const missing = group.filter(isParagraphMissing)
    const [first, last] = [missing[0], missing.at(-1)]
    if (!first || !last) return
    await store.dispatch('BookStore/getContentByContentRequest', {
      bookId,
      paraId: first.annotation.paragraphId,
      directionRange: { from: 0, to: last.index - first.index + 1 },
    })
  }

  /**
   * Loads the paragraphs of a group of notes, and reads the quotes from them. Pauses regularly, see `MAX_SLICE_TIME`.
   */
  async function loadQuotesOfGroup(group: LocatedNote[]): Promise<void> {
    await loadParagraphs(group)
    const paragraphs = new Map<string, string>()
    let sliceEnd = performance.now() + MAX_SLICE_TIME
    for (const { annotation } of group) {
      const { id, paragraphId } = annotation
      const text =
        paragraphs.get(paragraphId) ?? getters['BookStore/getParaTextByParaId'](bookId, paragraphId)
      paragraphs.set(paragraphId, text)
      const direction = getters['BookStore/getParaDirection'](paragraphId)
      const quote = getters['AnnotationsStore/getHighlightedQuoteData'](annotation, text, direction)
      quotes.value.set(id, quote)
      quoteTexts.set(id, normalizeForFilter(quote.text))
      // Fills the cache now, so that the filter is fast later.
      getNoteText(annotation)
      if (performance.now() < sliceEnd) continue
      await PromiseUtils.wait(0)
      sliceEnd = performance.now() + MAX_SLICE_TIME
    }
    triggerRef(quotes)
  }

  /** Resolves when the quotes of these notes are loaded. Runs one call at a time, so that no quote is loaded twice. */
  const loadQuotes = (annotations: AnnotationMaterial[]): Promise<void> =>
    enqueue(async () => {
      const notes = annotations
        .filter(({ id }) => !quotes.value.has(id))
        .map((annotation) => ({
          annotation,
          index: getters['BookStore/getPublicationParaMeta'](annotation.paragraphId)?.index ?? -1,
        }))
        // The paragraph may be missing in a new version of the book.
        .filter(({ index }) => index >= 0)
      for (const group of groupByRequest(notes)) await loadQuotesOfGroup(group)
    })

  function getNoteText({ note }: AnnotationMaterial): string {
    const text = noteTexts.get(note) ?? normalizeForFilter(toPlainText(note))
    noteTexts.set(note, text)
    return text
  }

  const getQuoteText = ({ id }: AnnotationMaterial): string => quoteTexts.get(id) ?? ''

  return { quotes, loadQuotes, getNoteText, getQuoteText }
}
