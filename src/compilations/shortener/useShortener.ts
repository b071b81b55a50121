import { debounce } from 'es-toolkit'
import { computed, onScopeDispose, reactive, ref } from 'vue'
import {
  extractLink,
  getQueryParameters,
  isAbsoluteUrl,
  isShortLink,
  setQueryParameters,
} from '@/compilations/shortener/links'
import { useAppStore } from '@/core/readerStore'
import { createRequestTracker } from '@/core/utilities/createRequestTracker'
import { ShortenerService } from '@/data/ShortenerService'
import { localize } from '@/i18n/LocalizationService'

/** The query parameters with which website statistics show where visitors come from. */
export const utmNames = ['utm_source', 'utm_medium', 'utm_campaign'] as const
export type UtmName = (typeof utmNames)[number]

/** In ms. A short link is looked up only after the user has stopped typing. */
const LOOKUP_DELAY = 2000

/** Returns the link with the UTM parameters that the user has entered. Its other parameters stay as they are. */
function addUtmParameters(link: string, utmValues: Record<UtmName, string>): string {
  const enteredValues = Object.entries(utmValues).filter(([, value]) => value)
  return setQueryParameters(link, Object.fromEntries(enteredValues))
}

/** Shortens a link that the user enters, with UTM parameters. If they enter a short link, its original is used. */
export function useShortener() {
  const store = useAppStore()
  const enteredLink = ref('')
  /** Whether the user has entered a short link that does not exist. */
  const isUnknownShortLink = ref(false)
  const isValid = computed(() => isAbsoluteUrl(enteredLink.value) && !isUnknownShortLink.value)
  /** True while the original of an entered short link is loading. */
  const isLoading = ref(false)
  const beginRequest = createRequestTracker()

  /** The long link, to which `utmValues` are added: the entered link or, if that is a short link, its original. */
  let originalLink = ''
  const utmValues = reactive<Record<UtmName, string>>({ utm_source: '', utm_medium: '', utm_campaign: '' })
  /** The original link with `utmValues`. Empty until the user has entered a valid link. */
  const fullLink = ref('')
  /** The full link after the user has shortened it. */
  const shortLink = ref('')
  const isShortening = ref(false)

  const showFailure = (): Promise<unknown> =>
    store.dispatch('ManagePopupStore/openErrorToaster', {
      text: localize('ShortenerPopup.error.message'),
    })

  function setOriginalLink(link: string): void {
    originalLink = link
    fullLink.value = link && addUtmParameters(link, utmValues)
  }

  async function expandShortLink(isNewest: () => boolean): Promise<void> {
    const link = enteredLink.value
    isLoading.value = true
    try {
      const original = await ShortenerService.getFullLink(link)
      if (!isNewest()) return
      // The service returns an empty text for an unknown link.
      isUnknownShortLink.value = original === ''
      setOriginalLink(original && setQueryParameters(original, getQueryParameters(link)))
    } catch {
      if (isNewest()) await showFailure()
    } finally {
      if (isNewest()) isLoading.value = false
    }
  }

  const expandShortLinkLater = debounce(
    (isNewest: () => boolean) => void expandShortLink(isNewest),
    LOOKUP_DELAY,
  )
  onScopeDispose(() => expandShortLinkLater.cancel())

  function handleEnteredLink(text: string): void {
    expandShortLinkLater.cancel()
    const isNewest = beginRequest()
    setOriginalLink('')
    shortLink.value = ''
    isUnknownShortLink.value = false
    isLoading.value = false
    const link = extractLink(text, store.getters['ContextStore/getClientReaderUrl'])
    enteredLink.value = link
    if (!isAbsoluteUrl(link)) return
    if (isShortLink(link)) expandShortLinkLater(isNewest)
    else setOriginalLink(link)
  }

  /**
   * Sets a UTM parameter of the full link. An empty value restores the one from the original link, if there was one.
   */
  function setUtmValue(name: UtmName, value: string): void {
    utmValues[name] = value
    if (!fullLink.value) return
    const originalValue = getQueryParameters(originalLink)[name] ?? ''
    fullLink.value = setQueryParameters(fullLink.value, { [name]: value || originalValue })
    shortLink.value = ''
  }

  async function shortenFullLink(): Promise<void> {
    const link = fullLink.value
    if (!link) return
    isShortening.value = true
    shortLink.value = ''
    try {
      const shortened = await ShortenerService.getShortUrl(link)
      if (link === fullLink.value) shortLink.value = shortened
    } catch {
      await showFailure()
    } finally {
      isShortening.value = false
    }
  }

  return {
    enteredLink,
    utmValues,
    fullLink,
    shortLink,
    isUnknownShortLink,
    isLoading,
    isShortening,
    isValid,
    handleEnteredLink,
    setUtmValue,
    shortenFullLink,
  }
}
