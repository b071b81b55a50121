import { AssessmentStore } from '@/assessment/AssessmentStore'
import { CompilationsStore } from '@/compilations/CompilationsStore'
import { TextCopyStore } from '@/compilations/TextCopyStore'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import type { StoreModule } from '@/core/store'
import { WikiStore } from '@/dictionary/WikiStore'
import { MediaDetectorStore } from '@/layouts/MediaDetectorStore'
import { OpenManagePublicationsStore } from '@/layouts/OpenManagePublicationsStore'
import { ZoomStore } from '@/layouts/ZoomStore'
import { FavouritePublicationsStore } from '@/library/FavouritePublicationsStore'
import { LibraryStore } from '@/library/LibraryStore'
import { RecentBookStore } from '@/library/RecentBookStore'
import { MaterialsStore } from '@/materials/MaterialsStore'
import { ProgressStore } from '@/progress/ProgressStore'
import { PlaybackStore } from '@/reader/narration/PlaybackStore'
import { BookStore } from '@/reader/publication/BookStore'
import { OpenParameterStore } from '@/reader/publication/OpenParameterStore'
import { PublicationStore } from '@/reader/publication/PublicationStore'
import { ReadingSettingsStore } from '@/reader/publication/ReadingSettingsStore'
import { SubscriptionStore } from '@/session/SubscriptionStore'
import { UserStore } from '@/session/UserStore'
import { ContextStore } from '@/start/ContextStore'

/** Every store module of the application, registered when it is created. */
export const stores: Record<string, StoreModule> = {
  AssessmentStore,
  BookStore,
  CompilationsStore,
  ContextStore,
  FavouritePublicationsStore,
  LibraryStore,
  ManagePopupStore,
  MaterialsStore,
  MediaDetectorStore,
  OpenManagePublicationsStore,
  OpenParameterStore,
  PlaybackStore,
  ProgressStore,
  PublicationStore,
  ReadingSettingsStore,
  RecentBookStore,
  SubscriptionStore,
  TextCopyStore,
  UserStore,
  WikiStore,
  ZoomStore,
}
