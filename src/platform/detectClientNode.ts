import { parseBrowser } from '@/platform/parseBrowser'

/** The data of the browser and the device that `detectClientNode` evaluates. */
export interface ClientEnvironment {
  userAgent: string
  vendor: string
  touchPoints: number
  /** "Android" or "iOS" in the phone shell, undefined in a browser. */
  phonePlatform?: string
  screenWidth: number
  screenHeight: number
  devicePixelRatio: number
  /** Whether the page is in an iframe. */
  isFramed: boolean
}

/** Functions that return whether a user agent names a system. */
const systems = {
  Windows: (agent: string) =>
    /\bWindows|(Win\d\d)\b|\bWin 9x\b/.test(agent) && !/\bWindows Phone\b/.test(agent),
  WinPhone: (agent: string) => /\bIEMobile\b/.test(agent),
  iOS: (agent: string) => /\b(iPad|iPhone|iPod)\b/.test(agent),
  OSX: (agent: string) => /\bMac OS\b/.test(agent),
  Android: (agent: string) => /\bAndroid\b/.test(agent),
  Linux: (agent: string) => /\bLinux\b/.test(agent),
  Other: (agent: string) => agent !== '',
}

/** Returns the first candidate that matches. Their order matters, because many user agents name several systems. */
const findSystem = (agent: string, candidates: (keyof typeof systems)[]): string =>
  candidates.find((name) => systems[name](agent)) ?? ''

const findOperatingSystem = (agent: string): string =>
  findSystem(agent, ['Windows', 'iOS', 'OSX', 'Android', 'Linux', 'Other'])

const findRuntimeEngine = (agent: string): string =>
  findSystem(agent, ['iOS', 'Android', 'WinPhone', 'Windows', 'OSX', 'Linux', 'Other'])

function findPlatformType(agent: string): string {
  const isMobile =
    /\b(Android|iPad|iPhone|iPod|blackberry|IEMobile)\b/.test(agent) ||
    (/\bFirefox\b/.test(agent) && /\bMobile\b/.test(agent)) ||
    /\bMozilla\/5\.0 \((PlayStation 4|Play[Ss]tation Vita)\b/.test(agent)
  if (isMobile) return 'Mobile'
  return agent === '' ? '' : 'Desktop'
}

/** Determines the system, browser and kind of device on which the application runs. */
export function detectClientNode(environment: ClientEnvironment) {
  const { userAgent, touchPoints, phonePlatform } = environment
  const isInPhoneShell = phonePlatform !== undefined
  const isAndroid = phonePlatform === 'Android'
  const isIos = phonePlatform === 'iOS'
  const isDevice = isAndroid || isIos
  const isElectron = /[Ee]lectron/.test(userAgent)
  const browser = parseBrowser(userAgent)
  const isSafari = ['Safari', 'Mobile Safari'].includes(browser.name ?? '')

  const namedSystem = findOperatingSystem(userAgent)
  // An iPad can have the user agent of a Mac, but only the iPad reports several touch points.
  const isIpad = namedSystem === 'OSX' && touchPoints > 2
  const systemInBrowser = isIpad ? 'iOS' : namedSystem
  const os = isDevice ? phonePlatform : systemInBrowser

  return {
    userAgentParams: { browser },
    userAgentInfo: userAgent,
    /** Whether the page runs in the phone or desktop application. */
    native: isInPhoneShell || isElectron,
    /**
     * Whether the page runs in the phone application. In a phone's browser, this, `isAndroid` and `isIos` are false.
     */
    isDevice,
    platformType: findPlatformType(userAgent),
    os,
    /** In the phone application, the system that the user agent names, such as "iOS". Everywhere else "Web". */
    runtimeEngine: isInPhoneShell ? findRuntimeEngine(userAgent) : 'Web',
    screenWidth: environment.screenWidth,
    screenHeight: environment.screenHeight,
    devicePixelRation: environment.devicePixelRatio || 1,
    isElectron,
    isSafari,
    /** True only for Edge up to version 18. The user agent of newer versions contains "Edg/". */
    isEdge: userAgent.toLowerCase().includes('edge/'),
    isChrome: userAgent.includes('Chrome') && environment.vendor.includes('Google Inc'),
    isAndroid,
    isAndroidBrowser: !isInPhoneShell && os === 'Android',
    isIos,
    isIosBrowser: !isInPhoneShell && os === 'iOS',
    isIos12_4: isIos && userAgent.includes('OS 12_4'),
    isIos13: isIos && userAgent.includes('OS 13_'),
    isIos15_4: isIos && userAgent.includes('OS 15_4'),
    isSafariVersion15_4: isSafari && userAgent.includes('Version/15.4'),
    iosVersion: isIos ? parseInt(userAgent.split('OS ')[1] ?? '', 10) : 0,
    /** True only for an iPad with the user agent of a Mac. */
    isIpad,
    iFrameDetection: environment.isFramed,
  }
}
