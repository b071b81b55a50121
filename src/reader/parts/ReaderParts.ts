import type { Component } from 'vue'
import type { CompilationEditEvents } from '@/reader/parts/CompilationEditEvents'
import type {
  EssayTaskPopupParams,
  ParaNoteMenuParams,
  TestEditorParams,
} from '@/reader/parts/ReaderMenuParamsFactory'

/** The annotations that the user has clicked, and the paragraph that contains them. */
export interface InfoPopupRequest {
  annotationIds: string[]
  blockId: string
  paraId: string
}

/** Emitted by the margin after a click on annotated text, or after an error. */
export type AnnotationSidebarEvent =
  { type: 'openInfoPopup'; data: InfoPopupRequest } | { type: 'annSidebarError'; data: { error: unknown } }

interface AnnotationSidebarProps {
  showSidebar: boolean
  bookId: string
  /** The element that contains the text. */
  containerSelector?: string
  /** The last click on a paragraph. The margin reacts whenever this value changes. */
  clickEventHandler?: MouseEvent
  onAnnotationSidebarEvent?: (event: AnnotationSidebarEvent) => void
}

interface BaseShareControlProps {
  iconDisabled?: boolean
}

interface ExtrasTabProps {
  /** The popup context of the side panel. */
  popupContext: object
  onCloseHandler?: (event: { type: string }) => void
}

export type ExtrasTabName =
  'ReadingSettingsTab' | 'NotesTab' | 'BookmarksTab' | 'TableOfContentsTab' | 'SocialSharingTab'

interface CompilationEditToolbarProps {
  compilationId: string
  onCompilationEditToolbarEvent?: (event: { type: string; data: { error: unknown } }) => void
}

/** Emitted by the menu of an excerpt. */
export type CompilationMenuEvent =
  | { type: typeof CompilationEditEvents.SHARE_SELECTION; data: { paraId: string } }
  | { type: typeof CompilationEditEvents.REMOVE; data: { paraId: string } }
  | { type: 'close' }

interface CompilationsEditContextMenuProps {
  /** The id of the button at which the menu opens, and the paragraph id of the excerpt. */
  context: { selector: string; paraId: string }
  onCompilationMenuEvent?: (event: CompilationMenuEvent) => void
}

type StudyEditorFailure = 'paraNoteContextMenu' | 'essayTaskPopupError' | 'testEditorError'

/** Emitted by the editors of study materials when they close, or after an error. */
export type StudyEditorEvent<Failure extends StudyEditorFailure = StudyEditorFailure> =
  { type: 'close' } | { type: Failure; data: { error: unknown } }

interface ParaNoteContextMenuProps {
  paraNoteMenuParams: ParaNoteMenuParams
  onParaNoteContextMenuEvent?: (event: StudyEditorEvent<'paraNoteContextMenu'>) => void
}

interface EssayTaskPopupProps {
  essayTaskPopupParams: EssayTaskPopupParams
  onEssayTaskPopupEvent?: (event: StudyEditorEvent<'essayTaskPopupError'>) => void
}

interface TestEditorProps {
  testEditorParams: TestEditorParams
  onTestEditorEvent?: (event: StudyEditorEvent<'testEditorError'>) => void
}

/**
 * Components that the reader shows, but must not import, because they belong to later layers such as `src/materials/`.
 * `src/start/` passes them to `setReaderParts`. A component that is null is not shown.
 */
export interface ReaderParts extends Record<ExtrasTabName, Component<ExtrasTabProps> | null> {
  /** The margin next to a paragraph, which shows its notes and bookmarks. */
  AnnotationSidebar: Component<AnnotationSidebarProps> | null
  /** The share button of the selection menu. */
  BaseShareControl: Component<BaseShareControlProps> | null
  /** The toolbar below the text while the user edits a compilation. */
  CompilationEditToolbar: Component<CompilationEditToolbarProps> | null
  /** The menu of an excerpt while the user edits the compilation. */
  CompilationsEditContextMenu: Component<CompilationsEditContextMenuProps> | null
  EssayTaskPopup: Component<EssayTaskPopupProps> | null
  /** Loads the tabs of the side panel, so that they also open when the device is offline. */
  loadTabs: (() => Promise<unknown>) | null
  ParaNoteContextMenu: Component<ParaNoteContextMenuProps> | null
  /** The editor for quizzes and flashcards. */
  TestEditor: Component<TestEditorProps> | null
}

let readerParts: Partial<ReaderParts> = {}

/**
 * Sets the components that the reader shows. Called when the application starts. Tests can pass their own components.
 */
export function setReaderParts(parts: Partial<ReaderParts>): void {
  readerParts = parts
}

/** Returns a component that was passed to `setReaderParts`, or null if it must not be shown. */
export const getReaderPart = <Name extends keyof ReaderParts>(name: Name): ReaderParts[Name] =>
  readerParts[name] ?? null
