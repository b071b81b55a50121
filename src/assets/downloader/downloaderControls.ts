import type { PublicationTrackingItemView } from '@/assets/publication/PublicationTrackingItemView'
import type { IconName } from '@/controls/icons/icons'

/** Icon and text of the download button when it offers a certain action. */
interface DownloaderControl {
  icon: IconName
  customClass?: string
  /** Message key of the button's text. */
  label: string
  /** Returns whether the action fits the files on the device. */
  displayHandler: (view: PublicationTrackingItemView) => boolean
  showProgress?: boolean
}

type View = PublicationTrackingItemView

const isComplete = ({ hasAudio, isContentDownloaded, isAudioDownloaded }: View): boolean =>
  isContentDownloaded && (!hasAudio || isAudioDownloaded)

/** The order matters: the button shows the first control whose `displayHandler` returns true. */
export const downloaderControls = {
  Download: {
    icon: 'ico-download',
    label: 'Downloader.audioDownloadShort.label',
    displayHandler: ({ isContentDownloaded }) => !isContentDownloaded,
  },
  DownloadAudio: {
    icon: 'ico-download',
    label: 'Downloader.audioDownloadShort.label',
    displayHandler: (view) => view.hasAudio && !view.isAudioDownloaded && view.progress !== 0,
  },
  DeleteAudio: {
    icon: 'ico-export',
    customClass: 'theme--light',
    label: 'Downloader.deleteAudioAssetShort.label',
    displayHandler: (view) => view.hasAudio && isComplete(view) && !view.outdatedData,
  },
  /** Only for publications without audio. For all others, `DeleteAudio` comes first. */
  Delete: {
    icon: 'ico-delete-solid',
    customClass: 'theme--light',
    label: 'Downloader.audioDeleteShort.label',
    displayHandler: (view) => isComplete(view) && !view.isAudioOnSDCard && !view.outdatedData,
  },
  Update: {
    icon: 'ico-download',
    label: 'Downloader.update.label',
    displayHandler: (view) => isComplete(view) && view.outdatedData > 0,
  },
  /** After a failed download or update, `phaseControls` shows this control, whatever files are on the device. */
  DownloadingPaused: {
    icon: 'ico-stop',
    label: 'Downloader.audioDownloadingPausedShort.label',
    displayHandler: (view) => !isComplete(view) && view.totalFiles > view.progress,
  },
  Cancel: {
    icon: 'ico-download',
    label: 'Downloader.audioDownloadCancelShort.label',
    // Always false, because `isStartedDownload` is. `phaseControls` shows this control while a download is running.
    displayHandler: ({ isStartedDownload }) => isStartedDownload,
    showProgress: true,
  },
  /**
   * For audio that an old version of the application has stored on an SD card. Never shown, because one of the controls
   * above always fits such a publication.
   */
  OnSDCard: {
    icon: 'svg-ico-download-audio-sdcard',
    customClass: 'primary',
    label: 'Downloader.audioOnSDCardShort.label',
    displayHandler: ({ isAudioOnSDCard }) => isAudioOnSDCard,
  },
} satisfies Record<string, DownloaderControl>

export type DownloaderControlId = keyof typeof downloaderControls

export const isRemoval = (id: DownloaderControlId): boolean => id === 'Delete' || id === 'DeleteAudio'
export const getControl = (id: DownloaderControlId): DownloaderControl => downloaderControls[id]

/** Returns the control that fits the files on the device. */
export function getControlId(view: View): DownloaderControlId {
  const ids = Object.keys(downloaderControls) as DownloaderControlId[]
  return ids.find((id) => getControl(id).displayHandler(view)) ?? 'Download'
}

/** Returns a percentage, rounded to two decimals. */
export const toPercent = (done: number, total: number): number =>
  total ? Math.min(100, Math.round((done / total) * 10_000) / 100) : 0
