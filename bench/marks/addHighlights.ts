import type { RootStore } from '@/core/readerStore'

interface HighlightOptions {
  count: number
  /** How many of the highlights are in the paragraph that is used to measure the narration. */
  inNarratedParagraph: number
}

interface MarkedPage extends Window {
  /** The highlights as they are stored. */
  highlights?: { id: string; blockId: string; start: string; end: string }[]
}

/**
 * Adds highlights to the open book. Like the other functions of this file, it runs in the page, so it can't use
 * variables or imports of this file.
 */
export async function addHighlights(
  store: RootStore,
  { count, inNarratedParagraph }: HighlightOptions,
): Promise<void> {
  const { getters } = store
  const bookId = getters['OpenParameterStore/getPublicationId'] ?? ''
  const paragraphs = Object.values(getters['BookStore/getParagraphsSummary']())
    .slice(0, 360)
    .filter(({ words }) => words > 15)
  const narratedParaId = Object.keys(getters['PublicationStore/getAudioLinks']())[2] ?? ''
  const annotations = Array.from({ length: count }, (_, index) => {
    const isInNarratedParagraph = index < inNarratedParagraph
    const paragraph = isInNarratedParagraph
      ? getters['BookStore/getPublicationParaMeta'](narratedParaId)
      : paragraphs[index % paragraphs.length]
    const offset = (isInNarratedParagraph ? index : Math.floor(index / paragraphs.length)) * 4
    const number = paragraph?.id.replace('para_', '')
    return {
      id: `highlight-${index}`,
      type: 'Annotation',
      blockId: paragraph?.blockId ?? '',
      start: `${number}.${offset}`,
      end: `${number}.${offset + 8}`,
      category: (index % 4) + 1,
      note: index % 2 ? `<p>What I think of the <strong>words</strong> in place ${index}</p>` : '',
      createdAt: 1,
      modifiedAt: 1,
    }
  })
  const page: MarkedPage = window
  page.highlights = annotations
  const showHighlights = async (): Promise<void> => {
    await store.dispatch('MaterialsStore/changeMaterialsLoaded', false)
    const materials = { annotations, categories: [] }
    await store.dispatch('AnnotationsStore/initAnnotations', { bookId, materials })
    await store.dispatch('MaterialsStore/changeMaterialsLoaded', true)
  }
  await showHighlights()
  await store.dispatch('AnnotationsStore/processAnnotationRequest', { bookId })
  // A request that started earlier may have replaced the highlights in the meantime.
  await showHighlights()
}

/** Opens a book from the library. Returns the time until the text is stable, in ms. */
export async function measureBookOpening({ getters }: RootStore, slug: string): Promise<number> {
  const waitUntil = async (isReached: () => boolean): Promise<void> => {
    while (!isReached()) await new Promise((resolve) => requestAnimationFrame(resolve))
  }
  location.hash = '#/'
  await waitUntil(() => document.querySelector('.library-item') !== null)
  await new Promise((resolve) => setTimeout(resolve, 1000))
  const start = performance.now()
  location.hash = `#/${slug}/`
  const isOpen = (): boolean =>
    getters['OpenParameterStore/getPublicationId'] === slug && getters['PublicationStore/isScrollStabled']
  await waitUntil(isOpen)
  return performance.now() - start
}

/** Adds one highlight and counts the paragraphs whose markup changes. */
export async function countChangedParagraphs(store: RootStore): Promise<number> {
  const bookId = store.getters['OpenParameterStore/getPublicationId'] ?? ''
  const { highlights = [] }: MarkedPage = window
  const highlighted = document
    .querySelector('.item [data-yrnid] [data-annotation-id]')
    ?.closest('[data-yrnid]')
  const blockId = highlighted?.getAttribute('data-yrnid')
  const existing = highlights.find((highlight) => highlight.blockId === blockId)
  if (!existing) throw new Error('No highlight is visible')
  const changed = new Set<Element>()
  const observer = new MutationObserver((changes) => {
    for (const { target } of changes) {
      const paragraph = target instanceof Element && target.closest('[data-ww]')
      if (paragraph) changed.add(paragraph)
    }
  })
  observer.observe(document.body, { subtree: true, childList: true })
  const annotations = [...highlights, { ...existing, id: 'added-highlight' }]
  await store.dispatch('MaterialsStore/changeMaterialsLoaded', false)
  await store.dispatch('AnnotationsStore/initAnnotations', {
    bookId,
    materials: { annotations, categories: [] },
  })
  await store.dispatch('MaterialsStore/changeMaterialsLoaded', true)
  await new Promise((resolve) => setTimeout(resolve, 500))
  observer.disconnect()
  return changed.size
}
