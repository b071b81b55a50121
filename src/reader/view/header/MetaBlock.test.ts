import { afterEach, expect, test } from 'vitest'
import { AppModes } from '@/core/constants/application/AppModes'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { createBookSeo, type BookSeoResponse } from '@/library/records/BookSeo'
import type { BookMeta, CompilationMeta, PublicationMeta } from '@/library/records/PublicationMeta'
import { createBookMetaView } from '@/library/records/createBookMetaView'
import { createCompilationMetaView } from '@/library/records/createCompilationMetaView'
import { createProgressSummary } from '@/library/records/PublicationProgressSummary'
import { createMeta } from '@/library/records/createMeta'
import type { HeaderEvent } from '@/reader/view/header/HeaderEvent'
import MetaBlock from '@/reader/view/header/MetaBlock.vue'

const compilation: CompilationMeta = {
  id: 'mine',
  type: 'Compilation',
  name: 'My excerpts',
  default: false,
  author: '',
  category: '',
  level: '',
  description: 'What I liked',
  audio: true,
  language: 'en',
  toc: [],
  wordsCount: 10,
  readingTime: 300_000,
  paragraphsNumber: 3,
}

let unmount = () => {}

async function mountHeader(
  meta: PublicationMeta,
  { seo, isOnline = true }: { seo?: BookSeoResponse; isOnline?: boolean } = {},
) {
  const metaView = meta.type === 'Book' ? createBookMetaView(meta) : createCompilationMetaView(meta)
  const commits: string[] = []
  const store = createStoreForTest({
    CompilationsStore: {
      state: () => ({ isEditMode: false }),
      getters: {
        isEditMode: ({ isEditMode }) => isEditMode,
        getEditMeta: () => null,
        createCoverPath: () => async () => '',
      },
      mutations: {
        setIsEditMode(state, isEditMode) {
          state.isEditMode = isEditMode
        },
        updateMetaInfo: (_state, { title }) => void commits.push(title),
      },
    },
    ContextStore: {
      getters: {
        appModeGetter: () => AppModes.READER,
        brand: () => 'qor',
        isDevice: () => false,
        isOnline: () => isOnline,
        showDifficulty: () => true,
        showPublicationProgress: () => false,
      },
    },
    FavouritePublicationsStore: {
      getters: { isFavouritePublication: () => () => false },
      actions: { toggleFavourites: async (_store, id) => void commits.push(id) },
    },
    LibraryStore: { getters: { getPublicationById: () => () => null } },
    MediaDetectorStore: { getters: { mediaSize: () => ({ narrow: false, normal: true, wide: false }) } },
    OpenParameterStore: { getters: { getPublicationId: () => meta.id } },
    PlaybackStore: {
      getters: { isPlaying: () => false, getIsTriggeredFromMeta: () => false },
      actions: { pause: async () => undefined, playAudioFromMetaBlock: async () => undefined },
    },
    ProgressStore: {
      getters: { getPublicationProgress: () => () => createProgressSummary() },
    },
    PublicationStore: {
      getters: {
        getBookSeo: () => (seo ? createBookSeo(seo) : null),
        getFirstAudioParagraph: () => () => 'para_1',
        getMetaView: () => () => metaView,
        isAudioReady: () => () => true,
        isCompilationOpen: () => meta.type === 'Compilation',
      },
      mutations: { setMetaBlockHeigth: () => undefined },
      actions: { fillMeta: async () => undefined, needUpdate: async () => false },
    },
    ReadingSettingsStore: { getters: { getWrappingReadingSettingsStyles: () => [] } },
    UserStore: { getters: { isGuestUser: () => false } },
  })
  const events: HeaderEvent[] = []
  const props = { onMetablockEvent: (event: HeaderEvent) => events.push(event) }
  const mounted = await mountForTest(MetaBlock, { store, props })
  unmount = mounted.unmount
  const { element } = mounted
  return {
    events,
    commits,
    getTexts: (selector: string) =>
      [...element.querySelectorAll(selector)].map(({ textContent }) => textContent.trim()),
    click: (selector: string) => element.querySelector<HTMLElement>(selector)?.click(),
    element,
  }
}

const createBook = (fields: Partial<BookMeta> = {}): BookMeta =>
  createMeta({ fileName: 'book', name: 'A book', ...fields })

afterEach(() => unmount())

test.each([
  [{}, []],
  [{ difficulty: 4, readingTime: 5_700_000, mediaSize: 1536 }, ['Level 4', '1:35', '1.5 kb']],
  [{ mediaSize: 900 }, ['900 b']],
])('for a book with %o, the header shows the details %j', async (fields, details) => {
  const { getTexts } = await mountHeader(createBook(fields))
  expect(getTexts('.book-title')).toEqual(['A book'])
  expect(getTexts('.meta-info-stats-list li')).toEqual(
    details.map((detail) => expect.stringContaining(detail)),
  )
})

test('a click on play returns to the tab with the text, and further clicks while it scrolls are ignored', async () => {
  const question = { question: 'Why?', answer: '<b>So</b><img src=x onerror=alert(1)>' }
  const { getTexts, click, events, commits, element } = await mountHeader(createBook({ audio: true }), {
    seo: { FAQ: [question, question, question] },
  })
  expect(getTexts('.tab-button')).toHaveLength(2)
  expect(getTexts('.tab-button')[1]).toContain('(3)')
  click('.tab-button:nth-child(2)')
  click('.meta-play-button')
  // While the text scrolls, these buttons can move under the pointer.
  click('.favourites-button')
  click('.tab-button:nth-child(2)')
  await expect
    .poll(() => events.map((event) => event.type === 'tabChanged' && event.data.activeTab))
    .toEqual(['book', 'faq', 'book'])
  expect(commits).toEqual([])
  expect(element.querySelector('[onerror]')).toBeNull()
})

test('the play button is disabled offline if the audio is not on the device', async () => {
  const { element } = await mountHeader(createBook({ audio: true }), { isOnline: false })
  expect(element.querySelector('.meta-play-button')?.getAttribute('aria-disabled')).toBe('true')
})

test('the user can edit the title of a compilation in its header', async () => {
  const { click, getTexts, element, commits } = await mountHeader(compilation)
  expect(getTexts('.book-title')).toEqual(['My excerpts'])
  click('.save-button-wrapper .v-btn')
  await expect.poll(() => element.querySelector('textarea')?.value).toBe('My excerpts')
  const field = element.querySelector('textarea')
  if (field) field.value = '  Better  '
  field?.dispatchEvent(new Event('input'))
  await expect.poll(() => commits).toEqual(['Better'])
})
