import { nextTick } from 'vue'
import { createFieldAccessors } from '@/core/createFieldAccessors'
import type { ActionStore, AppStore, ReadStore } from '@/core/readerStore'
import { beginPlaybackRequest } from '@/reader/narration/beginPlaybackRequest'
import { ContentRequestFactory } from '@/reader/publication/ContentRequest'
import { ContentTextUtils } from '@/reader/text/ContentTextUtils'
import { InTextRangeLocator, type InTextLocator, type RangeLocator } from '@/reader/text/LocatorModel'

export const PlaybackStates = { NONE: 'none', PLAY: 'play', PAUSE: 'pause' } as const

export type PlaybackState = (typeof PlaybackStates)[keyof typeof PlaybackStates]

export interface ParagraphToPlay {
  /** For example "para_12". */
  paraId: string
  /** Where to start in the paragraph's audio file, in ms. Undefined and 0 mean the first word. */
  time?: number
}

export interface PassageToPlay {
  /** The narration starts at the start of this range. The end of the range is ignored. */
  locator: InTextRangeLocator
  /** Where the narration ends. Undefined means the end of the publication. */
  endLocator?: InTextLocator
}

interface Paragraph {
  paraId: string
  bookId: string
}

/**
 * Three fields say whether the narration plays: `playbackState` is the last request, `isUserPlayAudio` is the last
 * request that `AudioPlayer` has received, and `isPlaying` is what the user hears.
 */
interface State {
  /** Number of narrated paragraphs whose audio is kept loaded, including the current one. */
  preloadCount: number
  /** The last request: to play or to pause. After a request to play, it takes a moment until `isPlaying` is true. */
  playbackState: PlaybackState
  /** Whether the scrubber is shown: the bar over the spoken line, which the user can drag to another line. */
  displayScrubber: boolean
  isDragging: boolean
  currentBookId: string | null
  currentParaId: string | null
  /** Playback position in the audio file of the current paragraph, in ms. */
  currentTime: number | null
  /** True while the narration plays, and during the narrator's pauses between paragraphs. */
  isPlaying: boolean
  /** True while `AnnotationAudio` plays an annotation or a word from the dictionary. */
  isHighlightPlaying: boolean
  /** True from the moment when `AudioPlayer` receives a request to play until it receives a request to pause. */
  isUserPlayAudio: boolean
  /** True while word times are loading. */
  isPreloading: boolean
  /** The paragraph to play as soon as the text is stable: it has reached its position and no longer moves. */
  playParaIdOnStable: ParagraphToPlay | null
  /** True from a click on the play button in the book header until the text has scrolled to the narration. */
  isTriggeredFromMeta: boolean
  /** Settles when the list of narrated paragraphs has loaded or has failed to load. Requests to play wait for it. */
  narrationLoad: Promise<void> | null
  /** Identifies the newest request to play or pause. `beginPlaybackRequest` uses it to detect outdated requests. */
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

const { read, write } = createFieldAccessors<State>()

/** Returns whether `count` narrated paragraphs have their word times (the "alignment"), starting with this one. */
function areWordTimesLoaded(store: ReadStore, { paraId, bookId }: Paragraph, count: number): boolean {
  let current: string | null | undefined = paraId
  for (let remaining = count; remaining > 0 && current; remaining -= 1) {
    if (!store.getters['PublicationStore/getParagraphAlignment'](bookId, current)) return false
    current = store.getters['PublicationStore/getNextVoicedParaId'](bookId, current)
  }
  return true
}

/**
 * State of the narration. To play or pause, dispatch an action of this store. `AudioPlayer` listens to these actions,
 * plays the audio, and writes the current time to this store on every animation frame.
 */
export const PlaybackStore = {
  state: createState,
  getters: {
    /** Whether the last request was to play. The audio may still be loading: see `isPlaying`. */
    isAudioPlaying: (state: State): boolean => state.playbackState === PlaybackStates.PLAY,
    isAudioPaused: (state: State): boolean => state.playbackState === PlaybackStates.PAUSE,
    /** Whether the narration can be heard, or pauses between two paragraphs. */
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
    /** Returns the serialized locator of the spoken word, or null if the word times of its paragraph are not loaded. */
    getCurrentLocator: (
      { currentBookId, currentParaId, currentTime }: State,
      store: ReadStore,
    ): string | null =>
      currentBookId && currentParaId && currentTime !== null
        ? store.getters['PublicationStore/getLocatorByTime'](currentBookId, currentParaId, currentTime)
        : null,
    /** Returns whether the server's text-to-speech supports the paragraph's language and the length of the text. */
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
    /** Resumes the narration at the current word. */
    async continue(store: Store): Promise<void> {
      beginPlaybackRequest(store)
      store.commit('PlaybackStore/setPlaybackState', PlaybackStates.PLAY)
      store.commit('PlaybackStore/setDisplayScrubber', true)
    },
    async pause(store: Store): Promise<void> {
      beginPlaybackRequest(store)
      store.commit('PlaybackStore/setPlaybackState', PlaybackStates.PAUSE)
    },
    /**
     * Plays a paragraph from its first word, or from `time`. Loads the word times first, and only then changes the
     * store.
     */
    async playParagraph(store: Store, { paraId, time }: ParagraphToPlay): Promise<void> {
      const isNewest = beginPlaybackRequest(store)
      await store.state.narrationLoad
      const bookId = store.state.currentBookId ?? ''
      let start: number
      try {
        start = time || (await store.dispatch('PlaybackStore/calcCurrentTime', { paraId, bookId }))
      } catch (error) {
        // The user has already requested something else, so the error of this outdated request does not matter.
        if (!isNewest()) return
        throw error
      }
      if (!isNewest()) return
      store.commit('PlaybackStore/setCurrentParaId', paraId)
      store.commit('PlaybackStore/setCurrentTime', start)
      store.commit('PlaybackStore/setPlaybackState', PlaybackStates.PLAY)
      store.commit('PlaybackStore/setDisplayScrubber', true)
    },
    /** Plays from the word at which the range starts. `AudioPlayer` loads the word times if necessary. */
    async playFromLocator(store: Store, { locator: { startLocator } }: PassageToPlay): Promise<void> {
      beginPlaybackRequest(store)
      const bookId = store.state.currentBookId ?? ''
      store.commit('PlaybackStore/setPlaybackState', PlaybackStates.PLAY)
      store.commit('PlaybackStore/setCurrentParaId', startLocator.prefixedParagraphId)
      store.commit(
        'PlaybackStore/setCurrentTime',
        store.getters['PublicationStore/getTimeByLocator'](bookId, startLocator),
      )
      store.commit('PlaybackStore/setDisplayScrubber', true)
    },
    /**
     * Plays from `locatorOnThird`, the word that is a third of the way down the screen. If its paragraph is not
     * narrated, plays the next narrated one.
     */
    async playOnThirdScreen(
      store: Store,
      { locatorOnThird, bookId }: { locatorOnThird: InTextLocator; bookId: string },
    ): Promise<void> {
      const isNewest = beginPlaybackRequest(store)
      await store.state.narrationLoad
      const paraId = locatorOnThird.prefixedParagraphId
      if (store.getters['PublicationStore/isElementVoiced'](bookId, paraId)) {
        await store.dispatch('PlaybackStore/preloadAlignment', { paraId, bookId })
        if (!isNewest()) return
        const locator = new InTextRangeLocator(locatorOnThird, locatorOnThird)
        await store.dispatch('PlaybackStore/playFromLocator', { locator })
        return
      }
      const nextParaId = store.getters['PublicationStore/getNextVoicedParaId'](bookId, paraId)
      if (nextParaId && isNewest())
        await store.dispatch('PlaybackStore/playParagraph', { paraId: nextParaId })
    },
    /** Returns when the first word of a paragraph starts, in ms of its audio file. First loads the word times. */
    async calcCurrentTime(store: Store, { paraId, bookId }: Paragraph): Promise<number> {
      await store.dispatch('PlaybackStore/preloadAlignment', { paraId, bookId })
      const time = store.getters['PublicationStore/getStartParaTime'](bookId, paraId)
      if (time === undefined) throw new Error(`${paraId} has no word times`)
      return time
    },
    /**
     * Loads the word times of a paragraph and its neighbours if any are missing. Without `preloadCount`, only the
     * paragraph itself is checked. With it, that many narrated paragraphs are checked, starting with this one.
     */
    async preloadAlignment(
      store: Store,
      { paraId, bookId, preloadCount }: Paragraph & { preloadCount?: number },
    ): Promise<void> {
      await store.state.narrationLoad
      if (areWordTimesLoaded(store, { paraId, bookId }, preloadCount ?? 1)) return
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
    /** Makes a paragraph the current one. `AudioPlayer` then loads its audio in advance. */
    async prepareAudio(store: Store, { paraId }: { paraId: string }): Promise<void> {
      store.commit('PlaybackStore/setCurrentParaId', paraId)
    },
    /** Makes a word the current one and shows the scrubber there, without playing. */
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
    /** Hides the scrubber for one tick, which updates its position. Must be called after the text has changed. */
    async rerenderScrubber(store: Store): Promise<void> {
      if (!store.state.displayScrubber) return
      store.commit('PlaybackStore/setDisplayScrubber', false)
      await nextTick()
      store.commit('PlaybackStore/setDisplayScrubber', true)
    },
    /**
     * Dispatched by the play button in the book header. The reader page listens to this action, starts the narration
     * and scrolls to it.
     */
    async playAudioFromMetaBlock(store: Store, _paragraph: { paraId: string }): Promise<void> {
      store.commit('PlaybackStore/setIsTriggeredFromMeta', true)
    },
    /** Stores the paragraph at which the text was opened. `playPostponedParagraph` plays it later. */
    async setPlayInitParagraphOnStable(store: Store): Promise<void> {
      const { getters } = store
      const range = getters['OpenParameterStore/getParagraphRange']
      const paraId = range?.start || getters['OpenParameterStore/getParaId']
      store.commit('PlaybackStore/setPlayParaIdOnStable', { paraId })
    },
    /** Plays the paragraph of `playParaIdOnStable`, if there is one. */
    async playPostponedParagraph(store: Store): Promise<void> {
      const paragraph = store.state.playParaIdOnStable
      store.commit('PlaybackStore/setPlayParaIdOnStable', null)
      if (paragraph) await store.dispatch('PlaybackStore/playParagraph', paragraph)
    },

    // The next three actions are empty. `AnnotationAudio` listens to them, and plays and stops the audio.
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
