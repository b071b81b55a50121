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

/** Shortens a link that the user enters, with UTM parameters. If they enter a short link, its original is used. */
export function useShortener() {
  const store = useAppStore()
  const enteredLink = ref('')
  const utmValues = reactive<Record<UtmName, string>>({ utm_source: '', utm_medium: '', utm_campaign: '' })
  /** The original of the short link that the user has entered. */
  const expandedLink = ref('')
  /** The link with the UTM parameters, before it is shortened. */
  const fullLink = ref('')
  const shortLink = ref('')
  /** False if the user has entered a short link that does not exist. */
  const doesShortLinkExist = ref(true)
  /** True while the original of an entered short link is loading. */
  const isLoading = ref(false)
  const isShortening = ref(false)
  const beginRequest = createRequestTracker()

  const isValid = computed(() => isAbsoluteUrl(enteredLink.value) && doesShortLinkExist.value)
  /** The long link, to which `utmValues` are added. Empty while the original of a short link is unknown. */
  const baseLink = computed(
    () => expandedLink.value || (isShortLink(enteredLink.value) ? '' : enteredLink.value),
  )

  const showFailure = (): Promise<unknown> =>
    store.dispatch('ManagePopupStore/openErrorToaster', {
      text: localize('ShortenerPopup.error.message'),
    })

  function updateFullLink(): void {
    const filledIn = Object.entries(utmValues).filter(([, value]) => value)
    fullLink.value = baseLink.value && setQueryParameters(baseLink.value, Object.fromEntries(filledIn))
  }

  async function expandShortLink(isNewest: () => boolean): Promise<void> {
    const link = enteredLink.value
    isLoading.value = true
    try {
      const original = await ShortenerService.getFullLink(link)
      if (!isNewest()) return
      doesShortLinkExist.value = original !== ''
      expandedLink.value = original && setQueryParameters(original, getQueryParameters(link))
      updateFullLink()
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

  function enterLink(text: string): void {
    expandShortLinkLater.cancel()
    const isNewest = beginRequest()
    expandedLink.value = ''
    fullLink.value = ''
    shortLink.value = ''
    doesShortLinkExist.value = true
    isLoading.value = false
    enteredLink.value = extractLink(text, store.getters['ContextStore/getClientReaderUrl'])
    if (!isAbsoluteUrl(enteredLink.value)) return
    if (isShortLink(enteredLink.value)) expandShortLinkLater(isNewest)
    else updateFullLink()
  }

  /** Sets a UTM parameter of the full link. An empty value restores the one from the entered link, if there was one. */
  function setUtmValue(name: UtmName, value: string): void {
    utmValues[name] = value
    if (!fullLink.value) return
    const originalValue = getQueryParameters(baseLink.value)[name] ?? ''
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
    doesShortLinkExist,
    isLoading,
    isShortening,
    isValid,
    enterLink,
    setUtmValue,
    shortenFullLink,
  }
}
