import { afterEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { CompilationsStore } from '@/compilations/CompilationsStore'
import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'
import { createStoreForTest } from '@/core/createStoreForTest'
import { LayoutCoordinator } from '@/core/LayoutCoordinator'
import { mountForTest } from '@/layouts/mountForTest'
import { ProgressStore } from '@/progress/ProgressStore'
import ReadingArea from '@/reader/following/ReadingArea.vue'
import { PlaybackStore } from '@/reader/narration/PlaybackStore'
import { OpenParameterStore } from '@/reader/opening/OpenParameterStore'
import { BookScrollEvents } from '@/reader/publication/events/BookScrollEvents'
import { PublicationStore } from '@/reader/publication/PublicationStore'

const { PROGRESS_TOOLBAR_HEIGHT } = ReaderLayoutConstants
const page = document.documentElement
let unmount = () => {}

const item = (id: number, direction = 'ltr'): string =>
  `<div class="item" dir="${direction}"><p id="para_${id}" data-ww style="margin: 0; height: 200px">alpha beta</p></div>`

const isScrolling = ref(false)
const getIsScrolling = vi.fn(() => isScrolling.value)

/** Mounts the component with 20 paragraphs, each 200 px high, below a header. */
async function openText(headerHeight: number, direction?: string) {
  page.classList.add('publication-scroll')
  const text = document.body.appendChild(document.createElement('main'))
  text.className = 'book-scroll-block'
  const items = Array.from({ length: 20 }, (_, index) => item(index + 1, direction)).join('')
  text.innerHTML = `<div class="meta-info-wrapper" style="height: ${headerHeight}px"></div>${items}`
  const store = createStoreForTest({
    BookStore: {
      getters: {
        getFirstContentParagraph: () => () => 'para_1',
        getLastContentParagraph: () => () => 'para_20',
      },
    },
    CompilationsStore,
    ContextStore: { getters: { appState: () => 'slug', getIsScrolling } },
    OpenParameterStore,
    PlaybackStore,
    ProgressStore,
    PublicationStore,
  })
  store.commit('PublicationStore/setIsApplyAllParams', true)
  const { unmount: unmountReadingArea } = await mountForTest(ReadingArea, { store })
  unmount = () => {
    unmountReadingArea()
    text.remove()
    page.classList.remove('publication-scroll')
  }
  const getArea = () => store.getters['ProgressStore/getReadingArea']?.serialize()
  return {
    store,
    getArea,
    /** Scrolls to a position in px and returns the new reading area. */
    scrollAndGetArea(top: number) {
      page.scrollTop = top
      store.commit('PublicationStore/setBookScrollEvent', { type: BookScrollEvents.STOP, data: {} })
      return getArea()
    },
  }
}

afterEach(() => unmount())

test.each(['ltr', 'rtl'])(
  'the reading area reaches from the first to the last visible word of "%s" text',
  async (direction) => {
    const { scrollAndGetArea } = await openText(0, direction)
    const last = Math.floor((700 + innerHeight - PROGRESS_TOOLBAR_HEIGHT) / 200) + 1
    expect(scrollAndGetArea(700)).toMatch(new RegExp(`^4\\.\\d--${last}\\.9$`))
  },
)

test('the reading area starts with the first word of the text while the header is visible', async () => {
  const { scrollAndGetArea } = await openText(200)
  expect(scrollAndGetArea(0)).toMatch(/^1\.0--/)
})

test('there is no reading area while only the header is visible', async () => {
  const { scrollAndGetArea } = await openText(innerHeight + 300)
  expect(scrollAndGetArea(0)).toBeUndefined()
})

test('the reading area ends with the last word when there is only blank space below it', async () => {
  const { scrollAndGetArea } = await openText(0)
  document.querySelector('main')?.insertAdjacentHTML('beforeend', '<div style="height: 600px"></div>')
  expect(scrollAndGetArea(20 * 200 - 100)).toMatch(/--20\.9$/)
})

test('the reading area does not contain a paragraph if only the note above it is visible', async () => {
  const { scrollAndGetArea } = await openText(0)
  const edge = innerHeight - PROGRESS_TOOLBAR_HEIGHT
  const [note, hiddenParagraph] = [document.createElement('div'), document.getElementById('para_10')!]
  note.style.height = '300px'
  hiddenParagraph.before(note)
  const top = hiddenParagraph.getBoundingClientRect().top + page.scrollTop
  expect(scrollAndGetArea(top - edge - 100)).toMatch(/--9\.\d$/)
})

test('the reading area does not contain a paragraph if only the space below it is visible', async () => {
  const { scrollAndGetArea } = await openText(0)
  const hiddenParagraph = document.getElementById('para_10')!
  hiddenParagraph.parentElement!.style.paddingBottom = '100px'
  expect(scrollAndGetArea(hiddenParagraph.getBoundingClientRect().bottom + page.scrollTop + 10)).toMatch(
    /^11\.0--/,
  )
})

test('after the paragraphs have become taller, the reading area is updated as soon as scrolling ends', async () => {
  const { scrollAndGetArea, getArea } = await openText(0)
  scrollAndGetArea(0)
  isScrolling.value = true
  for (const paragraph of document.querySelectorAll<HTMLElement>('p')) {
    paragraph.style.height = `${innerHeight}px`
  }
  await expect.poll(() => getIsScrolling.mock.results.at(-1)?.value).toBe(true)
  isScrolling.value = false
  await expect.poll(getArea).toMatch(/--1\.\d$/)
})

test('layout changes do not replace the position to return to, even if the text was invisible during the first one', async () => {
  const { scrollAndGetArea, store } = await openText(0)
  store.commit('PublicationStore/setTransitionOver', true)
  const area = scrollAndGetArea(700)
  vi.useFakeTimers()
  const changeLayout = () => {
    LayoutCoordinator.layout('resizing')
    vi.advanceTimersToNextFrame()
  }
  const text = document.querySelector('main')!
  text.style.visibility = 'hidden'
  changeLayout()
  text.style.visibility = 'visible'
  page.scrollTop = 1500
  changeLayout()
  vi.useRealTimers()
  expect(store.getters['ProgressStore/getReadingArea']?.serialize()).not.toBe(area)
  expect(store.getters['ProgressStore/getReturnReadingArea']?.serialize()).toBe(area)
})

test('if the layout changes before the text at a new position is visible, the user can still return to the new position', async () => {
  const { scrollAndGetArea, getArea, store } = await openText(0)
  store.commit('PublicationStore/setTransitionOver', true)
  const oldArea = scrollAndGetArea(700)
  vi.useFakeTimers()
  const text = document.querySelector('main')!
  text.style.visibility = 'hidden'
  scrollAndGetArea(1500)
  text.style.visibility = 'visible'
  LayoutCoordinator.layout('resizing')
  vi.advanceTimersToNextFrame()
  vi.useRealTimers()
  expect(getArea()).not.toBe(oldArea)
  expect(store.getters['ProgressStore/getReturnReadingArea']?.serialize()).toBe(getArea())
})

test('the reading area stays the same when the user signs in', async () => {
  const { scrollAndGetArea, getArea, store } = await openText(0)
  const area = scrollAndGetArea(700)
  store.commit('ProgressStore/resetStore')
  expect(getArea()).toBe(area)
})
