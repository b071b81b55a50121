import type { PopupTable } from '@/controls/popups/popupRegistry'

/** Which component a popup's name opens. */
export const popups: PopupTable = {
  BookDownloadedIncorrect: {
    load: () => import('@/controls/popups/BookDownloadedIncorrect.vue'),
    isEager: true,
  },
  BookNotDownloadedPopup: {
    load: () => import('@/controls/popups/BookNotDownloadedPopup.vue'),
    isEager: true,
  },
  ConfirmPopup: { load: () => import('@/controls/popups/ConfirmPopup.vue'), isEager: true },
  ErrorToaster: { load: () => import('@/controls/popups/ErrorToaster.vue'), isEager: true },
  LoadingView: { load: () => import('@/controls/popups/LoadingView.vue'), isEager: true },
  PlayButtonPopup: { load: () => import('@/controls/popups/PlayButtonPopup.vue'), isEager: true },
  SearchDummyPopup: { load: () => import('@/controls/popups/SearchDummyPopup.vue'), isEager: true },
  SwitchCompilationToaster: {
    load: () => import('@/controls/popups/SwitchCompilationToaster.vue'),
    isEager: true,
  },
  Toaster: { load: () => import('@/controls/popups/Toaster.vue'), isEager: true },
}
