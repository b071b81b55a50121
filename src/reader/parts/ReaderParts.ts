import type { Component } from 'vue'
import type { CompilationEditEvents } from '@/reader/parts/CompilationEditEvents'
import type {
  EssayTaskPopupParams,
  ParaNoteMenuParams,
  TestEditorParams,
} from '@/reader/parts/ReaderMenuParamsFactory'

/** The annotations on which the reader has pressed, and where. */
export interface InfoPopupRequest {
  annotationIds: string[]
  blockId: string
  paraId: string
}

/** What the margin tells: a press on marked text, or what has failed. */
export type AnnotationSidebarEvent =
  { type: 'openInfoPopup'; data: InfoPopupRequest } | { type: 'annSidebarError'; data: { error: unknown } }

interface AnnotationSidebarProps {
  showSidebar: boolean
  bookId: string
  /** The element inside which the text is drawn. */
  containerSelector?: string
  /** The last click on a paragraph; each new one counts. */
  clickEventHandler?: MouseEvent
  onAnnotationSidebarEvent?: (event: AnnotationSidebarEvent) => void
}

interface BaseShareControlProps {
  iconDisabled?: boolean
}

/** What a tab of the side panel is given: the context with which the panel was opened. */
interface ExtrasTabProps {
  popupContext: object
  onCloseHandler?: (event: { type: string }) => void
}

export type ExtrasTabName =
  'ReadingSettingsTab' | 'NotesTab' | 'BookmarksTab' | 'TableOfContentsTab' | 'SocialSharingTab'

interface CompilationEditToolbarProps {
  compilationId: string
  onCompilationEditToolbarEvent?: (event: { type: string; data: { error: unknown } }) => void
}

/** What the menu of an excerpt asks of the reader. */
export type CompilationMenuEvent =
  | { type: typeof CompilationEditEvents.SHARE_SELECTION; data: { paraId: string } }
  | { type: typeof CompilationEditEvents.REMOVE; data: { paraId: string } }
  | { type: 'close' }

interface CompilationsEditContextMenuProps {
  /** Where the menu opens, and the excerpt that it is about. */
  context: { selector: string; paraId: string }
  onCompilationMenuEvent?: (event: CompilationMenuEvent) => void
}

type StudyEditorFailure = 'paraNoteContextMenu' | 'essayTaskPopupError' | 'testEditorError'

/** What the editors of study materials tell the reader: that they are done, or what has failed. */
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

/** What the reader draws of the rooms above it. Null stands for what is not there yet: it is not drawn. */
export interface ReaderParts extends Record<ExtrasTabName, Component<ExtrasTabProps> | null> {
  /** Marks the materials of the paragraph beside which it stands. */
  AnnotationSidebar: Component<AnnotationSidebarProps> | null
  /** The share button of the selection menu. */
  BaseShareControl: Component<BaseShareControlProps> | null
  /** Stands below the text while a compilation is edited. */
  CompilationEditToolbar: Component<CompilationEditToolbarProps> | null
  /** Of one excerpt, while its compilation is edited. */
  CompilationsEditContextMenu: Component<CompilationsEditContextMenuProps> | null
  EssayTaskPopup: Component<EssayTaskPopupProps> | null
  /** Fetches the tabs of the side panel, which then open without a network, too. */
  loadTabs: (() => Promise<unknown>) | null
  ParaNoteContextMenu: Component<ParaNoteContextMenuProps> | null
  /** Of quizzes and sets of flashcards. */
  TestEditor: Component<TestEditorProps> | null
}

let readerParts: Partial<ReaderParts> = {}

/** The start hands its table over; a test hands over components of its own. */
export function setReaderParts(parts: Partial<ReaderParts>): void {
  readerParts = parts
}

export const getReaderPart = <Name extends keyof ReaderParts>(name: Name): ReaderParts[Name] =>
  readerParts[name] ?? null
