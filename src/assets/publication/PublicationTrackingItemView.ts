/** Which files of a publication are on this device, for the user interface. */
export interface PublicationTrackingItemView {
  id: string
  /** Whether the device has all files that are needed to read the publication. Audio is not needed for this. */
  isContentDownloaded: boolean
  isAudioDownloaded: boolean
  isAudioOnSDCard: boolean
  /** Above 0 if an update is available for the files on the device. */
  outdatedData: number
  /** Always false: a running download is tracked by `useDownloaderState`. */
  isStartedDownload: boolean
  /** Number of files on the device. */
  progress: number
  totalFiles: number
  hasAudio: boolean
}
