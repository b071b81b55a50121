/** What the sharing popup is opened with. */
export interface SocialSharingContext {
  linkToShare: string
}

declare module '@/controls/popups/PopupContexts' {
  interface PopupContexts {
    SocialSharingPopup: SocialSharingContext
  }
}
