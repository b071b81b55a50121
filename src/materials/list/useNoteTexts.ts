import { shallowRef, triggerRef } from 'vue'
import { useAppStore } from '@/core/readerStore'
import { createQueue } from '@/core/utilities/createQueue'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { normalizeForFilter } from '@/materials/list/NoteFilter'
import { toPlainText } from '@/materials/records/toPlainText'
import type { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'
import type { HighlightedQuote } from '@/materials/records/HighlightedQuote'

/** Paragraphs that are asked for at once. */
const LONGEST_RUN = 200
/** In ms: little enough for a frame to come in time. */
const LONGEST_SLICE = 8

interface Place {
  annotation: AnnotationMaterial
  index: number
}

/** Neighbours whose text comes with one request. */
export function groupByRequest(places: Place[]): Place[][] {
  const runs: Place[][] = []
  for (const place of places.toSorted((one, other) => one.index - other.index)) {
    const run = runs.at(-1)
    if (run?.[0] && place.index - run[0].index < LONGEST_RUN) run.push(place)
    else runs.push([place])
  }
  return runs
}

/** What notes say and what they stand at. The text of a book is loaded only where somebody looks at its notes. */
export function useNoteTexts(bookId: string) {
  const store = useAppStore()
  const { getters } = store
  const quotes = shallowRef(new Map<string, HighlightedQuote>())
  /** Both as the filter reads them: notes by their markup, quotes by the id of the annotation. */
  const plainTexts = new Map<string, string>()
  const quoteTexts = new Map<string, string>()
  const enqueue = createQueue()

  const isTextMissing = ({ annotation }: Place): boolean =>
    getters['BookStore/getPublicationParaMeta'](annotation.paragraphId)?.paragraph === undefined

  async function loadParagraphs(run: Place[]): Promise<void> {
    const missing = run.filter(isTextMissing)
    const [first, last] = [missing[0], missing.at(-1)]
    if (!first || !last) return
    await store.dispatch('BookStore/getContentByContentRequest', {
      bookId,
      paraId: first.annotation.paragraphId,
      directionRange: { from: 0, to: last.index - first.index + 1 },
    })
  }

  async function readRun(run: Place[]): Promise<void> {
    await loadParagraphs(run)
    const paragraphs = new Map<string, string>()
    let sliceEnd = performance.now() + LONGEST_SLICE
    for (const { annotation } of run) {
      const { id, paragraphId } = annotation
      const text =
        paragraphs.get(paragraphId) ?? getters['BookStore/getParaTextByParaId'](bookId, paragraphId)
      paragraphs.set(paragraphId, text)
      const direction = getters['BookStore/getParaDirection'](paragraphId)
      const quote = getters['AnnotationsStore/getHighlightedQuoteData'](annotation, text, direction)
      quotes.value.set(id, quote)
      quoteTexts.set(id, normalizeForFilter(quote.text))
      getNoteText(annotation)
      if (performance.now() < sliceEnd) continue
      await PromiseUtils.wait(0)
      sliceEnd = performance.now() + LONGEST_SLICE
    }
    triggerRef(quotes)
  }

  /** Settles when the quotes of all these notes are there; one after the other, so that none is asked for twice. */
  const load = (annotations: AnnotationMaterial[]): Promise<void> =>
    enqueue(async () => {
      const places = annotations
        .filter(({ id }) => !quotes.value.has(id))
        .map((annotation) => ({
          annotation,
          index: getters['BookStore/getPublicationParaMeta'](annotation.paragraphId)?.index ?? -1,
        }))
        // The passage may have left the book.
        .filter(({ index }) => index >= 0)
      for (const run of groupByRequest(places)) await readRun(run)
    })

  function getNoteText({ note }: AnnotationMaterial): string {
    const text = plainTexts.get(note) ?? normalizeForFilter(toPlainText(note))
    plainTexts.set(note, text)
    return text
  }

  const getQuoteText = ({ id }: AnnotationMaterial): string => quoteTexts.get(id) ?? ''

  return { quotes, load, getNoteText, getQuoteText }
}
