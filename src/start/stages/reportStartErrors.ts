import { isDeviceFull } from '@/assets/files/isDeviceFull'
import { firstScreen } from '@/core/firstScreen'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/store'
import { whenPageIdle } from '@/core/utilities/whenPageIdle'
import { fileSystem } from '@/platform/fileSystem'

const logger = getLogger('AppService')

function showDeviceFullToaster(store: AppStore): void {
  const text = 'Not enough space. Please free 150+ Mb and restart app.'
  void store.dispatch('ManagePopupStore/openToaster', { text, duration: 5000 })
}

/** Logs the errors of the start. If the device is full, it also tells the user, who can delete files. */
export function reportStartErrors(store: AppStore): void {
  for (const error of store.getters['ContextStore/initErrors']) {
    if (isDeviceFull(error)) showDeviceFullToaster(store)
    logger.fatal('Error while initializing App services. Error:', error)
  }
}

/** In browsers, the start causes no error if the storage is full, so this checks it separately. */
export async function warnIfStorageIsFull(store: AppStore): Promise<void> {
  await firstScreen.promise
  await whenPageIdle()
  if (await fileSystem.isFull?.()) showDeviceFullToaster(store)
}
