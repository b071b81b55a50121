import AnnotationSidebar from '@/materials/marks/AnnotationSidebar.vue'
import type { ReaderParts } from '@/reader/ReaderParts'
import ReadingSettingsComponent from '@/reader/view/settings/ReadingSettingsComponent.vue'

/** Which components of other rooms the reader draws. */
export const readerParts: ReaderParts = {
  AnnotationSidebar,
  BaseShareControl: null,
  BookmarksTab: null,
  NotesTab: null,
  ReadingSettingsTab: ReadingSettingsComponent,
  SocialSharingTab: null,
  TableOfContentsTab: null,
}
