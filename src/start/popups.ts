import type { PopupComponentName, PopupEntry } from '@/controls/popups/popupRegistry'

type PopupWithoutComponent =
  // The reader shows these next to a paragraph.
  | 'EssayTaskPopup'
  | 'TestEditor'
  // The offline dictionary shows this.
  | 'LookUp'
  // These names only mark that something is open.
  | 'BookInfo'
  | 'LanguageList'
  | 'ReadingSettingsPopup'
  | 'Search'

/**
 * The components that `PopupHost` renders, by popup name. Popups with `isEager` are loaded right after the first screen,
 * in this order.
 */
export const popups: Record<Exclude<PopupComponentName, PopupWithoutComponent>, PopupEntry> = {
  // Comes first, because it reports errors.
  Toaster: { load: () => import('@/controls/popups/toasters/Toaster.vue'), isEager: true },

  AccountDeletedSuccessPopup: { load: () => import('@/account/deletion/AccountDeletedSuccessPopup.vue') },
  ActivityMenu: { load: () => import('@/progress/sharing/ActivityMenu.vue') },
  AddToCompilationPopup: { load: () => import('@/compilations/popups/AddToCompilationPopup.vue') },
  AnnInfoPopup: { load: () => import('@/materials/info/AnnInfoPopup.vue'), isEager: true },
  AppMenuWrapper: { load: () => import('@/layouts/menu/AppMenuWrapper.vue'), isEager: true },
  AssessmentContainer: { load: () => import('@/assessment/popup/AssessmentContainer.vue') },
  BookDownloadedIncorrect: {
    load: () => import('@/reader/opening/BookDownloadedIncorrect.vue'),
    isEager: true,
  },
  BookmarkPopup: { load: () => import('@/materials/list/BookmarkPopup.vue'), isEager: true },
  BookNotDownloadedPopup: {
    load: () => import('@/reader/opening/BookNotDownloadedPopup.vue'),
    isEager: true,
  },
  CancelDeleteAccountPopup: { load: () => import('@/account/deletion/CancelDeleteAccountPopup.vue') },
  CategoryPopup: { load: () => import('@/materials/categories/CategoryPopup.vue'), isEager: true },
  CompilationCoverChangerPopup: {
    load: () => import('@/compilations/popups/CompilationCoverChangerPopup.vue'),
  },
  CompilationDeletePopup: {
    load: () => import('@/compilations/popups/CompilationRemoveDefaultPopup.vue'),
    isEager: true,
  },
  CompilationItemMenu: { load: () => import('@/compilations/menu/CompilationItemMenu.vue'), isEager: true },
  CompilationMakeDefaultPopup: {
    load: () => import('@/compilations/popups/CompilationMakeDefaultPopup.vue'),
    isEager: true,
  },
  ConfirmationTaskPopup: {
    load: () => import('@/session/signIn/confirmation/ConfirmationTaskPopup.vue'),
    isEager: true,
  },
  ConfirmPopup: { load: () => import('@/controls/popups/ConfirmPopup.vue'), isEager: true },
  Connect: { load: () => import('@/session/signIn/Connect.vue') },
  ContactUsPopup: { load: () => import('@/session/contact/ContactUsPopup.vue') },
  CreateAnnotationPopup: { load: () => import('@/materials/notes/CreateAnnotationPopup.vue') },
  CreateCompilationPopup: { load: () => import('@/compilations/popups/CreateCompilationPopup.vue') },
  CreateSectionPopup: { load: () => import('@/compilations/editing/CreateSectionPopup.vue'), isEager: true },
  CreateStudyCourse: { load: () => import('@/materials/courses/wizard/CreateStudyCourse.vue') },
  DailyGoalPopup: { load: () => import('@/progress/goal/DailyGoalPopup.vue'), isEager: true },
  DeleteTagPopup: { load: () => import('@/materials/categories/DeleteTagPopup.vue'), isEager: true },
  DictionaryPopup: { load: () => import('@/dictionary/popup/DictionaryPopup.vue') },
  ErrorToaster: { load: () => import('@/controls/popups/toasters/ErrorToaster.vue'), isEager: true },
  ExtendingMenu: { load: () => import('@/reader/panel/ExtendingMenu.vue'), isEager: true },
  ExtrasPopup: { load: () => import('@/reader/panel/ExtrasPopup.vue'), isEager: true },
  ImageCropPopup: { load: () => import('@/account/crop/ImageCropPopup.vue') },
  LanguagePopup: { load: () => import('@/layouts/language/LanguagePopup.vue') },
  LoadingView: { load: () => import('@/controls/popups/LoadingView.vue'), isEager: true },
  MoveToSectionPopup: { load: () => import('@/compilations/editing/MoveToSectionPopup.vue'), isEager: true },
  PlayButtonPopup: { load: () => import('@/reader/narration/PlayButtonPopup.vue'), isEager: true },
  ProfilePopup: { load: () => import('@/account/profile/ProfilePopup.vue') },
  ReadingSettingsBottomPopup: {
    load: () => import('@/reader/view/settings/ReadingSettingsBottomPopup.vue'),
    isEager: true,
  },
  RecentBooksWrapper: { load: () => import('@/library/recent/popup/RecentBooksWrapper.vue') },
  ReturnToCourseToaster: { load: () => import('@/materials/courses/ReturnToCourseToaster.vue') },
  SearchDummyPopup: { load: () => import('@/search/SearchDummyPopup.vue'), isEager: true },
  ShareActivityPopup: { load: () => import('@/progress/sharing/ShareActivityPopup.vue') },
  SharedCompilationToaster: { load: () => import('@/compilations/popups/SharedCompilationToaster.vue') },
  ShortenerPopup: { load: () => import('@/compilations/shortener/ShortenerPopup.vue') },
  SocialSharingPopup: { load: () => import('@/compilations/sharing/SocialSharingPopup.vue') },
  SupportPopup: { load: () => import('@/layouts/SupportPopup.vue') },
  SwitchCompilationToaster: {
    load: () => import('@/compilations/SwitchCompilationToaster.vue'),
    isEager: true,
  },
  TableOfContentsPopup: { load: () => import('@/reader/panel/TableOfContentsPopup.vue'), isEager: true },
  TagsPopup: { load: () => import('@/materials/categories/TagsPopup.vue'), isEager: true },
  TranslatePopup: { load: () => import('@/dictionary/popup/TranslatePopup.vue') },
  TypoPopup: { load: () => import('@/compilations/typo/TypoPopup.vue') },
  UserSegmentationPopup: {
    load: () => import('@/session/aboutUser/UserSegmentationPopup.vue'),
    isEager: true,
  },
  VocabularyAssessmentDialog: {
    load: () => import('@/assessment/entry/VocabularyAssessmentDialog.vue'),
  },
}
