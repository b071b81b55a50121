import { FileErrorCodes } from '@/core/constants/files/FileErrorCodes'
import { firstScreen } from '@/core/firstScreen'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/store'
import { whenPageIdle } from '@/core/utilities/whenPageIdle'
import { fileSystem } from '@/platform/fileSystem'

const logger = getLogger('AppService')

/** Of phones and of browsers. */
const noSpace = [FileErrorCodes.QUOTA_EXCEEDED_ERR, FileErrorCodes.EXCEED_STORAGE_QUOTA]

function askForSpace(store: AppStore): void {
  const text = 'Not enough space. Please free 150+ Mb and restart app.'
  void store.dispatch('ManagePopupStore/openToaster', { text, duration: 5000 })
}

/** Only the reader can do something about a full device. */
export function reportStartErrors(store: AppStore): void {
  for (const error of store.getters['ContextStore/initErrors']) {
    if (noSpace.some((code) => code === error.code)) askForSpace(store)
    logger.fatal('Error while initializing App services. Error:', error)
  }
}

/** A browser opens its files also when nothing more fits into them. */
export async function reportFullStorage(store: AppStore): Promise<void> {
  await firstScreen.promise
  await whenPageIdle()
  if (await fileSystem.isFull?.()) askForSpace(store)
}
