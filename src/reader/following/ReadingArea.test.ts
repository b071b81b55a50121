import { afterEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { CompilationsStore } from '@/compilations/CompilationsStore'
import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'
import { createStoreForTest } from '@/core/createStoreForTest'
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

/** Twenty paragraphs of 200 px under a header. */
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
  const { unmount: leave } = await mountForTest(ReadingArea, { store })
  unmount = () => {
    leave()
    text.remove()
    page.classList.remove('publication-scroll')
  }
  const getArea = () => store.getters['ProgressStore/getReadingArea']?.serialize()
  return {
    store,
    getArea,
    rest(top: number) {
      page.scrollTop = top
      store.commit('PublicationStore/setBookScrollEvent', { type: BookScrollEvents.STOP, data: {} })
      return getArea()
    },
  }
}

afterEach(() => unmount())

test.each(['ltr', 'rtl'])(
  'reaches from the first word that can be seen to the last one (%s)',
  async (direction) => {
    const { rest } = await openText(0, direction)
    const last = Math.floor((700 + innerHeight - PROGRESS_TOOLBAR_HEIGHT) / 200) + 1
    expect(rest(700)).toMatch(new RegExp(`^4\\.\\d--${last}\\.9$`))
  },
)

test('starts with the first word of the text while the header is above it', async () => {
  const { rest } = await openText(200)
  expect(rest(0)).toMatch(/^1\.0--/)
})

test('is none while the header fills the screen', async () => {
  const { rest } = await openText(innerHeight + 300)
  expect(rest(0)).toBeUndefined()
})

test('ends with the last word when there is nothing below the text', async () => {
  const { rest } = await openText(0)
  document.querySelector('main')?.insertAdjacentHTML('beforeend', '<div style="height: 600px"></div>')
  expect(rest(20 * 200 - 100)).toMatch(/--20\.9$/)
})

test('ends before a paragraph of which only a note above it can be seen', async () => {
  const { rest } = await openText(0)
  const edge = innerHeight - PROGRESS_TOOLBAR_HEIGHT
  const [tile, covered] = [document.createElement('div'), document.getElementById('para_10')!]
  tile.style.height = '300px'
  covered.before(tile)
  const top = covered.getBoundingClientRect().top + page.scrollTop
  expect(rest(top - edge - 100)).toMatch(/--9\.\d$/)
})

test('begins after a paragraph of which only the blank below it can be seen', async () => {
  const { rest } = await openText(0)
  const read = document.getElementById('para_10')!
  read.parentElement!.style.paddingBottom = '100px'
  expect(rest(read.getBoundingClientRect().bottom + page.scrollTop + 10)).toMatch(/^11\.0--/)
})

test('follows the lines when the letters grow, once the text has come to rest', async () => {
  const { rest, getArea } = await openText(0)
  rest(0)
  isScrolling.value = true
  for (const paragraph of document.querySelectorAll<HTMLElement>('p')) {
    paragraph.style.height = `${innerHeight}px`
  }
  await expect.poll(() => getIsScrolling.mock.results.at(-1)?.value).toBe(true)
  isScrolling.value = false
  await expect.poll(getArea).toMatch(/--1\.\d$/)
})

test('stays the same for whoever signs in', async () => {
  const { rest, getArea, store } = await openText(0)
  const area = rest(700)
  store.commit('ProgressStore/resetStore')
  expect(getArea()).toBe(area)
})
