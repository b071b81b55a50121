import type { PublicationTrackingItemView } from '@/assets/publication/PublicationTrackingItemView'
import type { IconName } from '@/controls/icons/icons'

/** One state of the button that keeps a publication on the device. */
interface DownloaderControl {
  icon: IconName
  customClass?: string
  /** The key of its text. */
  label: string
  displayHandler: (view: PublicationTrackingItemView) => boolean
  showProgress?: boolean
}

type View = PublicationTrackingItemView

const isComplete = ({ hasAudio, isContentDownloaded, isAudioDownloaded }: View): boolean =>
  isContentDownloaded && (!hasAudio || isAudioDownloaded)

/** The first whose rule holds is shown. */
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
  DownloadingPaused: {
    icon: 'ico-stop',
    label: 'Downloader.audioDownloadingPausedShort.label',
    displayHandler: (view) => !isComplete(view) && view.totalFiles > view.progress,
  },
  Cancel: {
    icon: 'ico-download',
    label: 'Downloader.audioDownloadCancelShort.label',
    displayHandler: ({ isStartedDownload }) => isStartedDownload,
    showProgress: true,
  },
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

export function chooseControl(view: View): DownloaderControlId {
  const ids = Object.keys(downloaderControls) as DownloaderControlId[]
  return ids.find((id) => getControl(id).displayHandler(view)) ?? 'Download'
}

/** With two decimals at most. */
export const toPercent = (done: number, total: number): number =>
  total ? Math.min(100, Math.round((done / total) * 10_000) / 100) : 0
