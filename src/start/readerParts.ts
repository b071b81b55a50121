import AnnotationSidebar from '@/materials/marks/AnnotationSidebar.vue'
import type { ReaderParts } from '@/reader/ReaderParts'

/** Which components of other rooms the reader draws. */
export const readerParts: ReaderParts = {
  AnnotationSidebar,
  BaseShareControl: null,
  BookmarksTab: null,
  NotesTab: null,
  ReadingSettingsTab: null,
  SocialSharingTab: null,
  TableOfContentsTab: null,
}
