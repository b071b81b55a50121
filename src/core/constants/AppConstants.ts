import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import { HighlightModes } from '@/core/constants/materials/HighlightModes'
import { ScrollingModes } from '@/core/constants/reader/ScrollingModes'

// A deployment can replace `recentItems`, so the limit can be missing.
const { recentItems }: { recentItems?: { limit?: number } } = BuiltInConfiguration

/** Values that several parts of the application share. Some of them are not used at present. */
export const AppConstants = {
  // Times in ms. The scroll "speeds" are the durations of an animation.
  /** Timeout of a request to the server, unless the request has its own. */
  MAX_TIMEOUT: 10_000,
  /** Timeout of a request for an audio file, or for the whole text of a book. */
  AUDIO_FILE_MAX_TIMEOUT: 60_000,
  UPDATE_LIBRARY_INTERVAL: 300_000,
  UPDATE_USER_INTERVAL: 300_000,
  UPDATE_ASSESSMENT_HISTORY_INTERVAL: 300_000,
  /** The time until `PositionTracker` starts. The short delay applies if the user was already reading or listening. */
  START_POSITION_TRACKER_DELAY: 5000,
  START_POSITION_TRACKER_SHORT_DELAY: 500,
  TEXT_SCROLL_SPEED: 2000,
  NOT_AUDIO_CONTENT_SCROLL_SPEED: 4000,
  DAY_IN_MS: 86_400_000,
  MS_IN_SEC: 1000,

  // Reading settings: sizes in percent, speeds in words per minute
  DEFAULT_FONT_SIZE: 100,
  MIN_FONT_SIZE: 50,
  MAX_FONT_SIZE: 400,
  FONT_SIZE_STEP: 10,
  DEFAULT_LINE_SPACING: 145,
  MIN_LINE_SPACING: 125,
  MAX_LINE_SPACING: 165,
  LINE_SPACING_STEP: 10,
  /** Added to the line spacing of text from right to left. */
  RTL_SHIFT_LINE_SPACING: 20,
  DEFAULT_AUDIO_SPEED: 140,
  SHORT_AUDIO_SPEED_STEP: 5,
  LONG_AUDIO_SPEED_STEP: 10,
  /** How many steps the slowest and the fastest audio speed are away from the default. */
  AUDIO_STEPS_IN_EACH_SIDE: 5,
  // Used if the user's choice cannot be saved. Before the user has made one, the values in `SettingsDefinition` apply.
  DEFAULT_HIGHLIGH_MOD: HighlightModes.DARKEN,
  DEFAULT_SCROLLING_MOD: ScrollingModes.EACH_PAGE,

  // Limits on what a user enters or selects. The `TYPO_…` values are for reports of errors in a book: how much text a
  // report can contain, and how much of the text around it is added.
  MAX_COMPILATION_TITLE_LENGTH: 80,
  MAX_COMPILATION_DESCRIPTION_LENGTH: 500,
  MAX_COMPILATION_SECTION_NAME_LENGTH: 50,
  MAX_NOTE_LEN: 5000,
  MAX_NOTE_HASHTAGS: 5,
  MAX_NOTE_HASHTAG_LENGTH: 30,
  MAX_SELECTION_PARAS_NUMBER: 20,
  TYPO_MAX_SELECTED_SYMBOLS: 200,
  TYPO_NEARBY_SYMBOLS: 60,
  TYPO_NEARBY_WORDS: 5,
  TYPO_MAX_SYMBOLS_FOR_NEARBY: 120,
  MAX_ATTACHMENT_SIZE: 10_000_000,

  // Reading progress in percent, from which a book counts as completed, and from which its progress is shown
  COMPLETED_PERCENT_BORDER: 95,
  START_PERCENT_BORDER: 1,

  // Numbers of paragraphs that the reader renders at most, and when a book opens. `DEVICE_…` is for the phone
  // application.
  RENDERED_PARA_NUM: 120,
  START_RENDERED_PARA_COUNT: 40,
  DEVICE_RENDERED_PARA_NUM: 120,
  DEVICE_START_RENDERED_PARA_COUNT: 40,

  // A row of the library with more books than this has a link to the page of its category.
  MAX_BOOKS_IN_LIBRARY_REDUCED_CATEGORY: 15,
  MAX_BOOKS_IN_LIBRARY_REDUCED_CATEGORY_MOBILE: 10,

  // Numbers of books that a row of the library renders before and after the visible ones, from the narrowest to the
  // widest screen. Each is named after a screen size in `MediaDetector`, for example "TWO" after `libraryColumnTwo`.
  BOOKS_IN_ROW_TWO: 4,
  BOOKS_IN_ROW_NARROW: 5,
  BOOKS_IN_ROW_FOUR: 6,
  BOOKS_IN_ROW_NORMAL: 8,
  BOOKS_IN_ROW_WIDE: 10,

  // Other numbers
  AVERAGE_PAGE_WORDS_COUNT: 300,
  DEFAULT_USERS_COUNT: 30,
  RECENT_ITEMS_LIMIT: recentItems?.limit || 4,

  // Layout sizes in CSS pixels
  LIBRARY_TOOLBAR_HEIGHT: 60,
  MARGIN_NOTES_CHIP_MARGIN: 8,
  MIN_EXPANDED_MARGIN_NOTES_WIDTH: 800,
  ANN_INFO_POPUP_BASE_WIDTH: 480,
  ANN_INFO_POPUP_NARROW_WIDTH: 328,
  CREATE_ANNOTATION_POPUP_WIDTH: 792,
  ANNOTATION_SIDEBAR_WIDTH: 32,
  DICTIONARY_POPUP_MIN_HEIGHT: 250,
  DICTIONARY_POPUP_MAX_HEIGHT: 380,
  DICTIONARY_POPUP_SAFE_SPACE: 20,
  SMALL_POPUP_NARROW_WIDTH: 328,

  // Formats and markers
  DATE_TIME_FORMAT: 'D MMMM YYYY HH:mm',
  USER_ACTIVITY_DATE_FORMAT: 'YYYY-MM-DD',
  SELECTION_RANGE_SEPARATOR: '~',
  DISABLED_MARK_COLOR: 'grey',

  // The reader. From the outside to the inside: scroll block, list, paragraph.
  SCROLL_BLOCK_CLASS: 'book-scroll-block',
  BOOK_SCROLL_CLASS_NAME: 'list',
  /** The column of text: the element that contains the book header and the rendered paragraphs. */
  SCROLL_LIST_CLASS: 'book-scroll-class',
  /** The class of each rendered paragraph. `ITEM_SELECTOR` selects the same elements. */
  SCROLL_ITEM_CLASS: 'item',
  ITEM_SELECTOR: '.item',
  FIRST_PARA: 'is-first',
  LAST_PARA: 'is-last',
  /** The last paragraph of a book, if suggested books follow it. */
  LAST_PARA_WITH_SUGGESTED: 'last-para-with-suggested',
  WORD_COUNT_ATTRIBUTE: 'data-words-count',
  /** Contains the `blockId` of a paragraph. */
  YRN_ID_ATTRIBUTE: 'data-yrnid',
  DROP_CAP_SELECTOR: '[dropcap-dummy]',
  FOOTNOTE_CLASS: 'space',
  /** The link in an excerpt to its book. */
  SELECTION_LINK_CLASS: 'selection-link',
  /** The link to the assessment after the text. */
  SUGGESTED_BLOCK_CLASS: 'suggested-assessment-link',
  BOOK_PREVIEW_ID: 'bookView',

  // The element that scrolls: the whole page in the reader, or only the list in a preview. Each has a class and a
  // selector.
  PUBLICATION_SCROLL_CLASS: 'publication-scroll',
  PUBLICATION_SCROLL_ELEMENT: 'html',
  PUBLICATION_VIRTUAL_LIST_SCROLL_CLASS: 'scroll',
  PUBLICATION_VIRTUAL_LIST_SCROLL_ELEMENT: '.list',
  /** All pages except the reader. */
  MANAGE_PUBLICATION_SCROLL_CLASS: 'managepublication-scroll',
  MANAGE_PUBLICATION_SCROLL_ELEMENT: 'html',

  // Marks in the text
  /** The words of a search, in the text of the book. */
  SEARCH_REQ_DECORATOR_CLASS: 'search-req',
  /** The sentence that contains them. */
  SENTENCE_DECORATOR_CLASS: 'search-sentence',
  /** The words of the filter, in the user's notes. */
  NOTE_FILTER_HIGHLIGHT_CLASS: 'search-req',
  /** The passage that a link has opened. */
  OPEN_ANCHOR_CLASS_NAME: 'open-anchor',

  // The book header
  META_BLOCK_WRAPPER_CLASS: 'meta-info-wrapper',
  META_BLOCK_CLASS: 'meta-info',
  META_BLOCK_TABS_CLASS: 'book-meta-tabs-no-selection',

  // Notes and the side panel
  ANNOTATION_SIDEBAR: 'annotation-sidebar',
  ANNOTATION_WRAPPER_CLASS: 'annotation-wrapper',
  ANNOTATION_INFO_POPUP: 'annotation-info-popup',
  /** The part of this popup that shows the details of the note. */
  ANNOTATION_POPUP_INFO: 'ann-popup-info',
  EXTRAS_POPUP: 'extras-popup',
  EXTRAS_SCROLLABLE_CLASS: 'notes-wrapper',

  // Toolbars and buttons
  TOOLBAR_BLOCK_CLASS_NAME: 'toolbar-block',
  PROGRESS_TOOLBAR_CLASS_NAME: 'progress-toolbar-wrapper',
  MANAGE_PUBLICATION_CONTROL_BLOCK_CLASS: 'manage-publications-control-block-hide',
  /** All play buttons, also the floating one, which has the id `FAB_ID`. */
  PLAY_BUTTON_CLASS: 'play-btn',
  FAB_ID: 'fab',
  ENROLL_ELEMENT_ID: 'enrollForm',

  // Classes of `<html>` or `<body>` that describe the device or the page
  /** The web page in the browser of a phone or tablet. */
  DEVICE_BROWSER_CLASS: 'device-browser',
  /** The phone application, or the web page in the browser of a phone or tablet. */
  HTML_IS_MOBILE_CLASS: 'is-mobile',
  SAFE_AREA_INSERT_CLASS_NAME: 'safe-area-inset',
  /** The application does not run in an iframe. */
  IN_APP_MODE_CLASS: 'in-app-mode',
  /** Pages without a toolbar, such as the sign-in page. */
  GUEST_AREA_CLASS: 'guest-area',

  // Classes that prevent scrolling, for example while a popup is open
  BODY_OVERFLOW_CLASS: 'body-overflow',
  /** Also keeps the space of the scroll bar free, so that the page does not become wider. */
  BODY_OVERFLOW_CLASS_PADDING: 'body-overflow-padding',
  CONTROL_KIT_DISABLE_SCROLL_CLASS: 'overflow-y-hidden',
} as const
