import { safeLink } from '@/core/SafeMarkup'

/**
 * What the popup can suggest. It does not show `needBrowserUpdate`, `customClass`, `os` and `portalPageUrl` at present.
 */
export interface UsageSuggestion {
  needBrowserUpdate?: boolean
  isProd: boolean
  browserName: string
  brandName: string
  customClass: string
  os: string
  /** The URLs of the installers, by the keys android, ios, electron_linux, electron_mac and electron_win. */
  artifactsUrls: Partial<Record<string, string>>
  storeLink: { ios: string; android: string }
  portalPageUrl: string
}

declare global {
  interface Window {
    /** Lets scripts in the HTML page open the popup. The application itself imports the function. */
    openUnsupportedBrowserPopup?: (suggestion: UsageSuggestion) => void
  }
}

/** By the id of the link in the popup: the key of its installer in `artifactsUrls`. */
const installerKeys = {
  linux: 'electron_linux',
  mac: 'electron_mac',
  electron: 'electron_win',
  android: 'android',
  ios: 'ios',
} as const

function getInstallerUrl(id: keyof typeof installerKeys, suggestion: UsageSuggestion): string | undefined {
  const isInStore = suggestion.isProd && (id === 'android' || id === 'ios')
  const url = isInStore ? suggestion.storeLink[id] : suggestion.artifactsUrls[installerKeys[id]]
  // `safeLink` would also accept email links and relative URLs.
  return url && /^https?:/.test(url) ? safeLink(url) : undefined
}

const findPopup = (): HTMLElement | null => document.querySelector('.usage-suggestion-popup')

export function closeUnsupportedBrowserPopup(): void {
  const popup = findPopup()
  if (!popup) return
  popup.style.display = 'none'
  popup.dispatchEvent(new Event('close'))
}

/**
 * Shows the popup that suggests another browser or a download of the application. The component
 * `UnsupportedBrowserPopup` has rendered its markup. This function fills it without Vue, so that scripts in the HTML
 * page can call it, too.
 */
export function openUnsupportedBrowserPopup(suggestion: UsageSuggestion): void {
  const popup = findPopup()
  if (!popup) return
  const setText = (id: string, text: string): void =>
    popup.querySelector(`#${id}`)?.replaceChildren(document.createTextNode(text))
  setText('browser-name', suggestion.browserName)
  setText('brand-name', suggestion.brandName)
  for (const id of Object.keys(installerKeys) as (keyof typeof installerKeys)[]) {
    const link = popup.querySelector<HTMLAnchorElement>(`#${id}`)
    const url = getInstallerUrl(id, suggestion)
    if (!link) continue
    link.hidden = !url
    if (url) link.href = url
  }
  const closeButton = popup.querySelector<HTMLElement>('.button-close')
  if (closeButton) closeButton.onclick = closeUnsupportedBrowserPopup
  popup.onkeydown = ({ key }) => {
    if (key === 'Escape') closeUnsupportedBrowserPopup()
  }
  popup.style.display = ''
  popup.dispatchEvent(new Event('open'))
  closeButton?.focus()
}

window.openUnsupportedBrowserPopup = openUnsupportedBrowserPopup
