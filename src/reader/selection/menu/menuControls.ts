/*
 * Describes the entries of the selection menu in one table: how they look, when they are shown or
 * greyed out, and what they do. The conditions are functions of a `MenuState`, which
 * `createMenuItems` evaluates for each entry, treating a missing `isVisible` as true and a missing
 * `disabled` or `disableIcon` as false. An entry either acts through `run` or supplies a
 * `component`. `runMenuAction` reads the sign-in flag, the messages and the analytics label.
 */
import { Brands } from '@/core/constants/application/Brands'
import { LookupTabIds, type LookupTabId } from '@/core/constants/materials/LookupTabIds'
import { AppConstants } from '@/core/constants/AppConstants'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { getReaderPart } from '@/reader/parts/ReaderParts'
import { addBookmark } from '@/reader/selection/menu/addBookmark'
import {
  copyBlogQuoteAndConfirm,
  copyTextAndConfirm,
  preloadWordTimes,
} from '@/reader/selection/menu/copyToClipboard'
import { addExcerptToCompilation } from '@/reader/selection/menu/addExcerptToCompilation'
import HighlightControl from '@/reader/selection/menu/HighlightControl.vue'
import type { MenuControl } from '@/reader/selection/menu/MenuControl'
import type { MenuState } from '@/reader/selection/menu/MenuState'
import type { MenuActionContext } from '@/reader/selection/menu/MenuActionContext'
import { openNoteEditor, preloadNoteEditor } from '@/reader/selection/menu/openNoteEditor'
import { ContentTextUtils } from '@/reader/text/ContentTextUtils'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'
import { playAudioFromInTextRangeLocator } from '@/reader/following/startNarration'

/** In ms. The menu closes before the editor opens. */
const NOTE_EDITOR_DELAY = 200
const MAX_SEARCH_WORDS = 10

/**
 * The comparison is strict, so a selection whose offsets differ by exactly the limit can still be
 * reported. `TypoControl` calls this only after it has ruled out several paragraphs.
 */
const isTooLongForReport = ({ startLocator, endLocator }: InTextRangeLocator): boolean =>
  endLocator.logicalCharOffset - startLocator.logicalCharOffset > AppConstants.TYPO_MAX_SELECTED_SYMBOLS

/** `validateTtsText` was made for texts that are read aloud. Here, it only checks the number of words. */
const canSearchText = ({ isOnline, text, language }: MenuState): boolean =>
  isOnline && ContentTextUtils.validateTtsText(text, language, { maxWordsNumber: MAX_SEARCH_WORDS }).valid

/** Whether the user can change the annotation of the selected text. */
const canEditAnnotation = ({ isGuest, annotation }: MenuState): boolean => !isGuest && annotation !== null

/**
 * Translating and looking up share this popup and differ only in the tab they ask for.
 */
const openDictionary = ({ store }: MenuActionContext, activeTabId: LookupTabId): Promise<void> =>
  store.dispatch('ManagePopupStore/openPopup', {
    name: PopupNames.DICTIONARY_POPUP,
    popupContext: { activeTabId },
  })

/** The entries of the selection menu, in the order in which they are shown. */
export const menuControls = {
  HighlightControl: {
    id: 'HighlightControl',
    testId: 'context-menu-item highlightNote',
    icon: 'ico-check',
    label: 'Context.highlight',
    requiresSignIn: true,
    // `disabled` and `disableIcon` are separate states. With `disableIcon`, a click still reaches
    // `runMenuAction`, which answers with `disabledMessage`.
    disabled: ({ hasCategories }) => !hasCategories,
    disableIcon: ({ isMultipleParaSelected }) => isMultipleParaSelected,
    disabledMessage: 'AnnotationControl.toaster.disabled.message',
    failureMessage: 'PresentPublication.error.annotations',
    // The function reads the imported component when it is called, not while this table is being
    // built.
    component: () => HighlightControl,
  },
  EditAnnotationControl: {
    id: 'editNote',
    testId: 'context-menu-item editNote',
    icon: 'ico-edit-line',
    label: 'Context.short.edit',
    isVisible: canEditAnnotation,
    disabled: ({ hasCategories }) => !hasCategories,
    // `canEditAnnotation` hides this entry if there is no annotation. That matters because a null
    // here would make the editor create a new note.
    run: (context, { annotation }) => openNoteEditor(context, annotation),
  },
  DeleteAnnotationControl: {
    id: 'delete',
    testId: 'context-menu-item deleteNote',
    icon: 'ico-delete',
    label: 'Context.short.delete',
    isVisible: canEditAnnotation,
    disabled: ({ hasCategories }) => !hasCategories,
    // The check narrows the type, which allows null, and skips the dispatch in that case.
    run: ({ store }, { annotation }) =>
      annotation && store.dispatch('AnnotationsStore/deleteAnnotation', { annotation }),
  },
  TranslateControl: {
    id: 'translate',
    testId: 'context-menu-item translate',
    icon: 'ico-translate',
    label: 'Context.short.translate',
    // An admin or editor loses this entry as soon as `dictionaryAutoOpen` is on, even if
    // `googleTranslate` is set.
    isVisible: ({ settings, isAdmin, isEditor }) =>
      !settings.dictionaryAutoOpen && Boolean(settings.googleTranslate) && (isAdmin || isEditor),
    disabled: ({ hasCategories }) => !hasCategories,
    run: (context) => openDictionary(context, LookupTabIds.TRANSLATOR),
  },
  LookupControl: {
    id: 'lookup',
    testId: 'context-menu-item wiki',
    icon: 'ico-lookup',
    label: 'Context.short.lookup',
    // Not needed if the dictionary opens after each selection, which it does not do in a short window.
    isVisible: ({ settings, isWindowShort }) =>
      (!settings.dictionaryAutoOpen || isWindowShort) &&
      Boolean(settings.dictionaryMode || settings.wikiMode),
    // `isVisible` ensures that at least one of the two modes is set. If both are, the dictionary
    // wins and EXPLORE opens; with `wikiMode` alone, it is WIKI.
    run: (context, { settings }) =>
      openDictionary(context, settings.dictionaryMode ? LookupTabIds.EXPLORE : LookupTabIds.WIKI),
  },
  PlayAudioControl: {
    id: 'play',
    testId: 'context-menu-item audio',
    icon: 'ico-sound',
    label: 'Context.short.play',
    isVisible: ({ isCompilation, isEditor, isElementVoiced, hasAudio }) =>
      !isCompilation && !isEditor && isElementVoiced && hasAudio,
    analyticsLabel: 'play',
    run: ({ store, router, locator }) => playAudioFromInTextRangeLocator(store, router, locator),
  },
  CreateAnnotationControl: {
    id: 'note',
    testId: 'context-menu-item note',
    icon: 'ico-file-edit-line',
    label: 'Context.short.note',
    requiresSignIn: true,
    disabled: ({ hasCategories }) => !hasCategories,
    disableIcon: ({ isMultipleParaSelected }) => isMultipleParaSelected,
    disabledMessage: 'AnnotationControl.toaster.disabled.message',
    analyticsLabel: 'createNote',
    preload: preloadNoteEditor,
    async run(context) {
      await PromiseUtils.wait(NOTE_EDITOR_DELAY)
      // Null asks for a new note, even if the selected text already has an annotation.
      // `EditAnnotationControl` passes the existing one instead.
      await openNoteEditor(context, null)
    },
  },
  SearchControl: {
    id: 'search',
    testId: 'context-menu-item search',
    icon: 'ico-search',
    label: 'Context.short.search',
    isVisible: ({ isCompilation, brand }) => !isCompilation && brand === Brands.VORLA,
    // This entry has no `disabledMessage`, so `runMenuAction` ignores a click on it while the user
    // is offline or the text fails the check.
    disableIcon: (state) => !canSearchText(state),
    async run({ store, router }, { text }) {
      // The search page searches the library. Without this, the open book would also be searched for the new text.
      store.commit('SwSearchStore/setShouldTriggerInput', false)
      // The text is stored before the route changes, so the search page finds it in the store when
      // it opens.
      await store.dispatch('SwSearchStore/setSearchText', text)
      await router.push({ name: RouteNames.SEARCH })
    },
  },
  ExtractControl: {
    id: 'extract',
    testId: 'context-menu-item compilation',
    icon: 'ico-extract',
    label: 'Context.short.extract',
    requiresSignIn: true,
    isVisible: ({ isOffline, isHeader, isReader }) => !isOffline && !isHeader && isReader,
    disableIcon: ({ isMaxParaSelected }) => isMaxParaSelected,
    disabledMessage: 'CompilationControl.toaster.disabled.message',
    failureMessage: 'ExtractControl.buildSelection.error.message',
    run: addExcerptToCompilation,
  },
  BookmarkControl: {
    id: 'bookmark',
    testId: 'context-menu-item bookmark',
    icon: 'ico-bookmark',
    label: 'Context.bookmark',
    requiresSignIn: true,
    isVisible: ({ isCompilation }) => !isCompilation,
    disableIcon: ({ isMultipleParaSelected }) => isMultipleParaSelected,
    disabledMessage: 'BookmarkControl.toaster.disabled.message',
    run: addBookmark,
  },
  CopyTextControl: {
    id: 'copy',
    testId: 'context-menu-item copy',
    icon: 'ico-content-copy',
    label: 'Context.short.copy',
    // This limit is not the one for bookmarks and highlights, which use `isMultipleParaSelected`.
    // The messages expected in the tests name 20 paragraphs for copying and 1 for a bookmark.
    disableIcon: ({ isMaxParaSelected }) => isMaxParaSelected,
    disabledMessage: 'CopyControl.toaster.disabled.message',
    analyticsLabel: 'copy',
    run: copyTextAndConfirm,
  },
  SocialSharingControl: {
    id: 'socialSharing',
    testId: 'context-menu-item socialSharing',
    icon: 'ico-share-icon',
    label: 'Context.short.socialShare',
    // The entry is hidden if the reader has no such part, so a visible entry has a component to
    // show.
    isVisible: ({ isReader, isOffline }) =>
      isReader && !isOffline && getReaderPart('BaseShareControl') !== null,
    // There is no `disabledMessage`, because `BaseShareControl` shows the message itself.
    disableIcon: ({ isMaxParaSelected }) => isMaxParaSelected,
    // The part is looked up at each call, so the table does not hold on to an earlier result.
    component: () => getReaderPart('BaseShareControl'),
  },
  TypoControl: {
    id: 'report',
    testId: 'context-menu-item typo',
    icon: 'ico-reports',
    label: 'Context.short.report',
    requiresSignIn: true,
    isVisible: ({ isOffline, isHeader, isReader }) => !isOffline && !isHeader && isReader,
    disableIcon: ({ isMultipleParaSelected, locator }) =>
      isMultipleParaSelected || isTooLongForReport(locator),
    disabledMessage: 'ReportControl.toaster.disabled.message',
    // The paragraph of the start locator can stand for the whole selection, because `disableIcon`
    // applies as soon as several paragraphs are selected.
    run: ({ store, bookId, locator }) =>
      store.dispatch('ManagePopupStore/openPopup', {
        name: PopupNames.TYPO_POPUP,
        popupContext: { locators: locator, bookId, paraId: locator.startLocator.prefixedParagraphId },
      }),
  },
  YRNControl: {
    id: 'correct',
    testId: 'context-menu-item yrn',
    icon: 'ico-toolbar-studyproject',
    label: 'Context.short.correct',
    isVisible: ({ isAdmin, hasYrnId, isDesktop, isDevice, isOffline }) =>
      isAdmin && hasYrnId && isDesktop && !isDevice && !isOffline,
    run({ store, bookId, locator }) {
      const meta = store.getters['PublicationStore/getMeta'](bookId)
      // The metadata can be missing or lack this field. In both cases, `getFullYrnUrl` receives
      // undefined as the id.
      const yrnId = meta && 'yrnId' in meta ? meta.yrnId : undefined
      const url = store.getters['BookStore/getFullYrnUrl'](yrnId, locator)
      return store.dispatch('ContextStore/openUrl', { url })
    },
  },
  BlogQuoteControl: {
    id: 'blogQuote',
    testId: 'context-menu-item blogQuote',
    icon: 'ico-content-blog-qoute',
    label: 'Context.short.blogQuote',
    // `isUserEditor` is a different flag from `isEditor`, which the translation and audio entries
    // read.
    isVisible: ({ isAdmin, isUserEditor }) => isAdmin || isUserEditor,
    disableIcon: ({ isMaxParaSelected }) => isMaxParaSelected,
    disabledMessage: 'BlogQuoteControl.toaster.disabled.message',
    preload: preloadWordTimes,
    run: copyBlogQuoteAndConfirm,
  },
} satisfies Record<string, MenuControl>

/**
 * The names stay exact because the table uses `satisfies`. With a `Record<string, MenuControl>`
 * annotation, this type would be plain `string`, and misspelt names would compile.
 */
export type ContextMenuType = keyof typeof menuControls
/**
 * `Object.keys` returns strings in the order of insertion, so moving an entry in the table moves
 * it in the menu. A key that looks like an integer would break this, because such keys come first.
 */
export const ContextMenuTypes = Object.keys(menuControls) as ContextMenuType[]
