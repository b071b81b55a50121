import { createFieldAccessors } from '@/core/createFieldAccessors'
import type { ClientNodeContext } from '@/platform/ClientNodeContext'
import type { ContextState } from '@/start/context/ContextState'

type PlatformFacts = typeof ClientNodeContext

const { read } = createFieldAccessors<ContextState>()

const fact =
  <Name extends keyof PlatformFacts>(name: Name) =>
  (state: ContextState): PlatformFacts[Name] =>
    state.clientNodeContext[name]

const isOs =
  (os: string) =>
  (state: ContextState): boolean =>
    state.clientNodeContext.os === os

/** What `ContextStore` tells of the device and the browser. */
export const platformGetters = {
  clientNodeContextGetter: read('clientNodeContext'),
  getPlatform: fact('os'),
  isOsx: isOs('OSX'),
  isLinux: isOs('Linux'),
  isDevice: fact('isDevice'),
  isAndroid: fact('isAndroid'),
  isIos: fact('isIos'),
  isIosBrowser: fact('isIosBrowser'),
  isIpad: fact('isIpad'),
  isChrome: fact('isChrome'),
  isSafari: fact('isSafari'),
  isElectron: fact('isElectron'),
  isIos12_4: fact('isIos12_4'),
  isIos15_4: fact('isIos15_4'),
  isSafariVersion15_4: fact('isSafariVersion15_4'),
  isNative: fact('native'),
  inIframe: fact('iFrameDetection'),
  isDeviceBrowser: ({ clientNodeContext: { isAndroidBrowser, isIosBrowser } }: ContextState): boolean =>
    isAndroidBrowser || isIosBrowser,
  getPlatformHtmlClassList: (state: ContextState): string[] => state.platformClassList.html,
  getPlatformBodyClassList: (state: ContextState): string[] => state.platformClassList.body,
}
