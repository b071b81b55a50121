import { AssessmentStore } from '@/assessment/AssessmentStore'
import { VocabularyAssessmentStore } from '@/assessment/VocabularyAssessmentStore'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import type { StoreModule, StoreModules } from '@/core/store'
import { WikiStore } from '@/dictionary/WikiStore'
import { MediaDetectorStore } from '@/layouts/MediaDetectorStore'
import { OpenManagePublicationsStore } from '@/layouts/OpenManagePublicationsStore'
import { ZoomStore } from '@/layouts/ZoomStore'
import { FavouritePublicationsStore } from '@/library/FavouritePublicationsStore'
import { LibraryStore } from '@/library/LibraryStore'
import { RecentBookStore } from '@/library/RecentBookStore'
import { ActivityStore } from '@/progress/ActivityStore'
import { ProgressStore } from '@/progress/ProgressStore'
import { SwContextStore } from '@/search/SwContextStore'
import { SwFilterStore } from '@/search/SwFilterStore'
import { SwNavigationStore } from '@/search/SwNavigationStore'
import { SwSearchStore } from '@/search/SwSearchStore'
import { LoginStore } from '@/session/signIn/LoginStore'
import { UserSegmentationDataStore } from '@/session/aboutUser/UserSegmentationDataStore'
import { UserStore } from '@/session/UserStore'
import { ContextStore } from '@/start/context/ContextStore'

/** The store modules that all pages can use. They are registered when the application is created. */
export const stores = {
  ActivityStore,
  AssessmentStore,
  ContextStore,
  FavouritePublicationsStore,
  LibraryStore,
  LoginStore,
  ManagePopupStore,
  MediaDetectorStore,
  OpenManagePublicationsStore,
  ProgressStore,
  RecentBookStore,
  SwContextStore,
  SwFilterStore,
  SwNavigationStore,
  SwSearchStore,
  UserSegmentationDataStore,
  UserStore,
  VocabularyAssessmentStore,
  WikiStore,
  ZoomStore,
} satisfies Record<keyof StoreModules, StoreModule>
