/** What lies of a publication on this device. */
export interface PublicationTrackingItemView {
  id: string
  isContentDownloaded: boolean
  isAudioDownloaded: boolean
  isAudioOnSDCard: boolean
  /** 0 when the files on the device are the newest. */
  outdatedData: number
  /** Set by screens while they download. */
  isStartedDownload: boolean
  progress: number
  totalFiles: number
  hasAudio: boolean
}
