import { AssessmentStore } from '@/assessment/AssessmentStore'
import { CompilationsStore } from '@/compilations/CompilationsStore'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import type { StoreModule } from '@/core/store'
import { MediaDetectorStore } from '@/layouts/MediaDetectorStore'
import { OpenManagePublicationsStore } from '@/layouts/OpenManagePublicationsStore'
import { ZoomStore } from '@/layouts/ZoomStore'
import { LibraryStore } from '@/library/LibraryStore'
import { RecentBookStore } from '@/library/RecentBookStore'
import { MaterialsStore } from '@/materials/MaterialsStore'
import { PlaybackStore } from '@/reader/narration/PlaybackStore'
import { OpenParameterStore } from '@/reader/publication/OpenParameterStore'
import { PublicationStore } from '@/reader/publication/PublicationStore'
import { UserStore } from '@/session/UserStore'
import { ContextStore } from '@/start/ContextStore'

/** Every store module of the application, registered when it is created. */
export const stores: Record<string, StoreModule> = {
  AssessmentStore,
  CompilationsStore,
  ContextStore,
  LibraryStore,
  ManagePopupStore,
  MaterialsStore,
  MediaDetectorStore,
  OpenManagePublicationsStore,
  OpenParameterStore,
  PlaybackStore,
  PublicationStore,
  RecentBookStore,
  UserStore,
  ZoomStore,
}
