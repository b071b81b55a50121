import { createFieldAccessors } from '@/core/createFieldAccessors'
import type { ClientNodeContext } from '@/platform/ClientNodeContext'
import type { ContextState } from '@/start/context/ContextState'

type PlatformFacts = typeof ClientNodeContext

const { read } = createFieldAccessors<ContextState>()

const createFactGetter =
  <Name extends keyof PlatformFacts>(name: Name) =>
  (state: ContextState): PlatformFacts[Name] =>
    state.clientNodeContext[name]

const createOsGetter =
  (os: string) =>
  (state: ContextState): boolean =>
    state.clientNodeContext.os === os

/** The getters of `ContextStore` for the device and the browser. */
export const platformGetters = {
  clientNodeContextGetter: read('clientNodeContext'),
  getPlatform: createFactGetter('os'),
  isOsx: createOsGetter('OSX'),
  isLinux: createOsGetter('Linux'),
  isDevice: createFactGetter('isDevice'),
  isAndroid: createFactGetter('isAndroid'),
  isIos: createFactGetter('isIos'),
  isIosBrowser: createFactGetter('isIosBrowser'),
  isIpad: createFactGetter('isIpad'),
  isChrome: createFactGetter('isChrome'),
  isSafari: createFactGetter('isSafari'),
  isElectron: createFactGetter('isElectron'),
  isIos12_4: createFactGetter('isIos12_4'),
  isIos15_4: createFactGetter('isIos15_4'),
  isSafariVersion15_4: createFactGetter('isSafariVersion15_4'),
  isNative: createFactGetter('native'),
  inIframe: createFactGetter('iFrameDetection'),
  isDeviceBrowser: ({ clientNodeContext: { isAndroidBrowser, isIosBrowser } }: ContextState): boolean =>
    isAndroidBrowser || isIosBrowser,
  getPlatformHtmlClassList: (state: ContextState): string[] => state.platformClassList.html,
  getPlatformBodyClassList: (state: ContextState): string[] => state.platformClassList.body,
}
