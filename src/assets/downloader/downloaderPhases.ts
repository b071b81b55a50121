import type { DownloaderControlId } from '@/assets/downloader/downloaderControls'

/** What the download button of a publication shows. */
export type DownloaderPhase =
  /** The status of the files on the device is still being loaded. */
  | 'unknown'
  /** Loading that status has failed. */
  | 'unreadable'
  /** No download is running. The button offers what can be done with the files on the device. */
  | 'idle'
  /** The button shows the progress of a download that it did not start. */
  | 'watchingDownload'
  | 'downloading'
  | 'downloadPaused'
  | 'canceling'
  | 'updating'
  | 'updatePaused'

/** What the button offers in these phases. In the others, it depends on the files on the device. */
export const phaseControls: Partial<Record<DownloaderPhase, DownloaderControlId>> = {
  watchingDownload: 'Cancel',
  downloading: 'Cancel',
  canceling: 'Cancel',
  updating: 'Cancel',
  downloadPaused: 'DownloadingPaused',
  updatePaused: 'DownloadingPaused',
}

/** These phases last until the update is complete or all files have been deleted. Other events do not end them. */
export const isUpdatingOrCanceling = (phase: DownloaderPhase): boolean =>
  phase === 'updating' || phase === 'canceling'

/** Whether an action of this button has not finished yet. Until then, other downloads do not change the button. */
export const hasUnfinishedAction = (phase: DownloaderPhase): boolean =>
  phase === 'downloading' || phase === 'updatePaused' || isUpdatingOrCanceling(phase)
