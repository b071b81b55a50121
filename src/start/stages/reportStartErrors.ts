import { FileErrorCodes } from '@/core/constants/files/FileErrorCodes'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/store'

const logger = getLogger('AppService')

/** Of phones and of browsers. */
const noSpace = [FileErrorCodes.QUOTA_EXCEEDED_ERR, FileErrorCodes.EXCEED_STORAGE_QUOTA]

/** Only the reader can do something about a full device. */
export function reportStartErrors(store: AppStore): void {
  for (const error of store.getters['ContextStore/initErrors']) {
    if (noSpace.some((code) => code === error.code)) {
      const text = 'Not enough space. Please free 150+ Mb and restart app.'
      void store.dispatch('ManagePopupStore/openToaster', { text, duration: 5000 })
    }
    logger.fatal('Error while initializing App services. Error:', error)
  }
}
