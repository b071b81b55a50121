import { nextTick } from 'vue'
import { accessFields } from '@/core/accessFields'
import type { ActionStore, AppStore, ReadStore } from '@/core/readerStore'
import { beginRequest } from '@/reader/narration/beginRequest'
import { ContentRequestFactory } from '@/reader/publication/ContentRequest'
import { ContentTextUtils } from '@/reader/text/ContentTextUtils'
import { InTextRangeLocator, type InTextLocator, type RangeLocator } from '@/reader/text/LocatorModel'

export const PlaybackStates = { NONE: 'none', PLAY: 'play', PAUSE: 'pause' } as const

export type PlaybackState = (typeof PlaybackStates)[keyof typeof PlaybackStates]

export interface PlayedParagraph {
  /** "para_<n>" */
  paraId: string
  /** Ms inside the paragraph's own sound; without one, or with 0, its first word. */
  time?: number
}

export interface PlayedPassage {
  locator: InTextRangeLocator
  /** Where the narration ends; without one it goes on to the last page. */
  endLocator?: InTextLocator
}

interface Place {
  paraId: string
  bookId: string
}

interface State {
  /** Voiced paragraphs that are prepared ahead. */
  preloadCount: number
  /** What was asked for last; `isPlaying` is what the audio element does. */
  playbackState: PlaybackState
  displayScrubber: boolean
  isDragging: boolean
  currentBookId: string | null
  currentParaId: string | null
  currentTime: number | null
  isPlaying: boolean
  isHighlightPlaying: boolean
  isUserPlayAudio: boolean
  isPreloading: boolean
  playParaIdOnStable: PlayedParagraph | null
  isTriggeredFromMeta: boolean
  /** The load of the lists of the open publication's narration: requests that come before wait for it. */
  narrationLoad: Promise<void> | null
  /** A new mark for each request to play or pause: an older one that still waits is then void. */
  request: object
}

type Store = ActionStore<State>

const createState = (): State => ({
  preloadCount: 3,
  playbackState: PlaybackStates.NONE,
  displayScrubber: false,
  isDragging: false,
  currentBookId: null,
  currentParaId: null,
  currentTime: 0,
  isPlaying: false,
  isHighlightPlaying: false,
  isUserPlayAudio: false,
  isPreloading: false,
  playParaIdOnStable: null,
  isTriggeredFromMeta: false,
  narrationLoad: null,
  request: {},
})

const { read, write } = accessFields<State>()

/** Whether the paragraph and the voiced ones behind it have their word times; past the last one nothing is missing. */
function isAlignmentLoaded(store: ReadStore, { paraId, bookId }: Place, count: number): boolean {
  let current: string | null | undefined = paraId
  for (let left = count; left > 0 && current; left -= 1) {
    if (!store.getters['PublicationStore/getParagraphAlignment'](bookId, current)) return false
    current = store.getters['PublicationStore/getNextVoicedParaId'](bookId, current)
  }
  return true
}

/**
 * What is narrated, and where. Whoever wants to hear something dispatches an action; the narration player follows
 * the actions and writes the time of its sound back on every frame.
 */
export const PlaybackStore = {
  state: createState,
  getters: {
    isAudioPlaying: (state: State): boolean => state.playbackState === PlaybackStates.PLAY,
    isAudioPaused: (state: State): boolean => state.playbackState === PlaybackStates.PAUSE,
    isPlaying: read('isPlaying'),
    isPreloading: read('isPreloading'),
    isDisplayScrubber: read('displayScrubber'),
    isDragging: (state: State) => (): boolean => state.isDragging,
    isUserPlayAudio: read('isUserPlayAudio'),
    isHighlightPlaying: read('isHighlightPlaying'),
    getCurrentBookId: read('currentBookId'),
    getCurrentParaId: read('currentParaId'),
    getCurrentTime: read('currentTime'),
    getPreloadCount: read('preloadCount'),
    getPlayParaIdOnStable: read('playParaIdOnStable'),
    getIsTriggeredFromMeta: read('isTriggeredFromMeta'),
    getRequest: read('request'),
    /** The word that is spoken now, as text; null while its paragraph's word times are missing. */
    getCurrentLocator: (
      { currentBookId, currentParaId, currentTime }: State,
      store: ReadStore,
    ): string | null =>
      currentBookId && currentParaId && currentTime !== null
        ? store.getters['PublicationStore/getLocatorByTime'](currentBookId, currentParaId, currentTime)
        : null,
    getIsTtsCase:
      (_state: State, store: ReadStore) =>
      (paraId: string | null | undefined, text: string): boolean => {
        const supportedLanguages = store.getters['ContextStore/getSupportedTtsLangs']
        const language = paraId && store.getters['BookStore/getParaLanguage'](paraId)
        if (!language || !supportedLanguages.includes(language)) return false
        const maxWordsNumber = store.getters['ContextStore/getMaxWordsNumberTts']
        return ContentTextUtils.validateTtsText(text, language, { maxWordsNumber, supportedLanguages }).valid
      },
  },
  mutations: {
    setPlayParaIdOnStable: write('playParaIdOnStable'),
    setIsDragging: write('isDragging'),
    setCurrentBookId: write('currentBookId'),
    setIsPreloading: write('isPreloading'),
    setCurrentParaId(state: State, paraId: string | null): void {
      if (paraId !== state.currentParaId) state.currentTime = 0
      state.currentParaId = paraId
    },
    setCurrentTime: write('currentTime'),
    setIsPlaying: write('isPlaying'),
    setIsHighlightPlaying: write('isHighlightPlaying'),
    setIsUserPlayAudio: write('isUserPlayAudio'),
    setDisplayScrubber: write('displayScrubber'),
    setPlaybackState: write('playbackState'),
    setIsTriggeredFromMeta: write('isTriggeredFromMeta'),
    setNarrationLoad: write('narrationLoad'),
    beginRequest(state: State): void {
      state.request = {}
    },
    reinitState(state: State): void {
      Object.assign(state, createState())
    },
  },
  actions: {
    async continue(store: Store): Promise<void> {
      beginRequest(store)
      store.commit('PlaybackStore/setPlaybackState', PlaybackStates.PLAY)
      store.commit('PlaybackStore/setDisplayScrubber', true)
    },
    async pause(store: Store): Promise<void> {
      beginRequest(store)
      store.commit('PlaybackStore/setPlaybackState', PlaybackStates.PAUSE)
    },
    async playParagraph(store: Store, { paraId, time }: PlayedParagraph): Promise<void> {
      const isNewest = beginRequest(store)
      await store.state.narrationLoad
      const bookId = store.state.currentBookId ?? ''
      const findStart = () => store.dispatch('PlaybackStore/calcCurrentTime', { paraId, bookId })
      const start = await (time ? Promise.resolve(time) : findStart()).catch((error: unknown) => {
        if (isNewest()) throw error
        return 0
      })
      if (!isNewest()) return
      store.commit('PlaybackStore/setCurrentParaId', paraId)
      store.commit('PlaybackStore/setCurrentTime', start)
      store.commit('PlaybackStore/setPlaybackState', PlaybackStates.PLAY)
      store.commit('PlaybackStore/setDisplayScrubber', true)
    },
    async playFromLocator(store: Store, { locator: { startLocator } }: PlayedPassage): Promise<void> {
      beginRequest(store)
      const bookId = store.state.currentBookId ?? ''
      store.commit('PlaybackStore/setPlaybackState', PlaybackStates.PLAY)
      store.commit('PlaybackStore/setCurrentParaId', startLocator.prefixedParagraphId)
      store.commit(
        'PlaybackStore/setCurrentTime',
        store.getters['PublicationStore/getTimeByLocator'](bookId, startLocator),
      )
      store.commit('PlaybackStore/setDisplayScrubber', true)
    },
    async playOnThirdScreen(
      store: Store,
      { locatorOnThird, bookId }: { locatorOnThird: InTextLocator; bookId: string },
    ): Promise<void> {
      const isNewest = beginRequest(store)
      await store.state.narrationLoad
      const paraId = locatorOnThird.prefixedParagraphId
      if (store.getters['PublicationStore/isElementVoiced'](bookId, paraId)) {
        await store.dispatch('PlaybackStore/preloadAlignment', { paraId, bookId })
        if (!isNewest()) return
        const locator = new InTextRangeLocator(locatorOnThird, locatorOnThird)
        await store.dispatch('PlaybackStore/playFromLocator', { locator })
        return
      }
      const next = store.getters['PublicationStore/getNextVoicedParaId'](bookId, paraId)
      if (next && isNewest()) await store.dispatch('PlaybackStore/playParagraph', { paraId: next })
    },
    async calcCurrentTime(store: Store, { paraId, bookId }: Place): Promise<number> {
      await store.dispatch('PlaybackStore/preloadAlignment', { paraId, bookId })
      const time = store.getters['PublicationStore/getStartParaTime'](bookId, paraId)
      if (time === undefined) throw new Error(`${paraId} has no word times`)
      return time
    },
    async preloadAlignment(
      store: Store,
      { paraId, bookId, preloadCount }: Place & { preloadCount?: number },
    ): Promise<void> {
      await store.state.narrationLoad
      if (isAlignmentLoaded(store, { paraId, bookId }, preloadCount ?? 1)) return
      const count = preloadCount ?? store.state.preloadCount
      store.commit('PlaybackStore/setIsPreloading', true)
      try {
        await store.dispatch(
          'PublicationStore/getBookAlignmentByContentRequest',
          ContentRequestFactory.topBottomContentRequest(bookId, paraId, count, false),
        )
      } finally {
        store.commit('PlaybackStore/setIsPreloading', false)
      }
    },
    async prepareAudio(store: Store, { paraId }: { paraId: string }): Promise<void> {
      store.commit('PlaybackStore/setCurrentParaId', paraId)
    },
    async showScrubberByLocator(
      store: Store,
      { bookId, InTextLocator: locator }: { bookId: string; InTextLocator: InTextLocator },
    ): Promise<void> {
      const paraId = locator.prefixedParagraphId
      await store.dispatch('PlaybackStore/preloadAlignment', { paraId, bookId })
      store.commit('PlaybackStore/setDisplayScrubber', true)
      store.commit('PlaybackStore/setCurrentBookId', bookId)
      store.commit('PlaybackStore/setCurrentParaId', paraId)
      store.commit(
        'PlaybackStore/setCurrentTime',
        store.getters['PublicationStore/getTimeByLocator'](bookId, locator),
      )
    },
    async hideScrubber(store: Store): Promise<void> {
      store.commit('PlaybackStore/setDisplayScrubber', false)
    },
    /** Builds the scrubber anew, after the text under it has changed. */
    async rerenderScrubber(store: Store): Promise<void> {
      if (!store.state.displayScrubber) return
      store.commit('PlaybackStore/setDisplayScrubber', false)
      await nextTick()
      store.commit('PlaybackStore/setDisplayScrubber', true)
    },
    async playAudioFromMetaBlock(store: Store, _paragraph: { paraId: string }): Promise<void> {
      store.commit('PlaybackStore/setIsTriggeredFromMeta', true)
    },
    async setPlayInitParagraphOnStable(store: Store): Promise<void> {
      const { getters } = store
      const range = getters['OpenParameterStore/getParagraphRange']
      const paraId = range?.start || getters['OpenParameterStore/getParaId']
      store.commit('PlaybackStore/setPlayParaIdOnStable', { paraId })
    },
    async playPostponedParagraph(store: Store): Promise<void> {
      const paragraph = store.state.playParaIdOnStable
      store.commit('PlaybackStore/setPlayParaIdOnStable', null)
      if (paragraph) await store.dispatch('PlaybackStore/playParagraph', paragraph)
    },

    // Signals: whoever plays short clips follows them.
    async playTts(
      _store: Store,
      _clip: { text: string; lang: string; locator?: RangeLocator },
    ): Promise<void> {},
    async playHighlight(_store: Store, _highlight: { locator: RangeLocator }): Promise<void> {},
    async stopPlayingHighlight(_store: Store): Promise<void> {},

    async reinit(store: Store): Promise<void> {
      store.commit('PlaybackStore/reinitState')
    },
  },

  onViewEnd(store: AppStore): void {
    void store.dispatch('PlaybackStore/pause')
    void store.dispatch('PlaybackStore/reinit')
  },
  onReaderReset: (store: AppStore): Promise<void> => store.dispatch('PlaybackStore/reinit'),
}

declare module '@/core/store' {
  interface LateStoreModules {
    PlaybackStore: typeof PlaybackStore
  }
}
