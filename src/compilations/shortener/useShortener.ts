import { debounce } from 'es-toolkit'
import { computed, onScopeDispose, reactive, ref } from 'vue'
import {
  findTypedLink,
  isLink,
  isShortLink,
  readParameters,
  withParameters,
} from '@/compilations/shortener/typedLinks'
import { useAppStore } from '@/core/readerStore'
import { createRequestTracker } from '@/core/utilities/createRequestTracker'
import { ShortenerService } from '@/data/ShortenerService'
import { localize } from '@/i18n/LocalizationService'

export const tagNames = ['utm_source', 'utm_medium', 'utm_campaign'] as const
export type TagName = (typeof tagNames)[number]

const SHORT_LINK_DELAY = 2000

/** Makes a tagged short link of what is typed; a short link that is typed is made long first. */
export function useShortener() {
  const store = useAppStore()
  const typedLink = ref('')
  const tags = reactive<Record<TagName, string>>({ utm_source: '', utm_medium: '', utm_campaign: '' })
  const loadedLink = ref('')
  const fullLink = ref('')
  const shortLink = ref('')
  const isKnown = ref(true)
  const isLoading = ref(false)
  const isShortening = ref(false)
  const beginRequest = createRequestTracker()

  const isValid = computed(() => isLink(typedLink.value) && isKnown.value)
  const usersLink = computed(() => loadedLink.value || (isShortLink(typedLink.value) ? '' : typedLink.value))

  const showFailure = (): Promise<unknown> =>
    store.dispatch('ManagePopupStore/openErrorToaster', {
      text: localize('ShortenerPopup.error.message'),
    })

  function applyTags(): void {
    const typed = Object.entries(tags).filter(([, value]) => value)
    fullLink.value = usersLink.value && withParameters(usersLink.value, Object.fromEntries(typed))
  }

  async function expand(isNewest: () => boolean): Promise<void> {
    const link = typedLink.value
    isLoading.value = true
    try {
      const long = await ShortenerService.getFullLink(link)
      if (!isNewest()) return
      isKnown.value = long !== ''
      loadedLink.value = long && withParameters(long, readParameters(link))
      applyTags()
    } catch {
      if (isNewest()) await showFailure()
    } finally {
      if (isNewest()) isLoading.value = false
    }
  }

  const expandLater = debounce((isNewest: () => boolean) => void expand(isNewest), SHORT_LINK_DELAY)
  onScopeDispose(() => expandLater.cancel())

  function typeLink(text: string): void {
    expandLater.cancel()
    const isNewest = beginRequest()
    loadedLink.value = fullLink.value = shortLink.value = ''
    isKnown.value = true
    isLoading.value = false
    typedLink.value = findTypedLink(text, store.getters['ContextStore/getClientReaderUrl'])
    if (!isLink(typedLink.value)) return
    if (isShortLink(typedLink.value)) expandLater(isNewest)
    else applyTags()
  }

  /** Without a tag the link has again what it came with. */
  function typeTag(name: TagName, value: string): void {
    tags[name] = value
    if (!fullLink.value) return
    const own = readParameters(usersLink.value)[name] ?? ''
    fullLink.value = withParameters(fullLink.value, { [name]: value || own })
    shortLink.value = ''
  }

  async function shorten(): Promise<void> {
    const link = fullLink.value
    if (!link) return
    isShortening.value = true
    shortLink.value = ''
    try {
      const short = await ShortenerService.getShortUrl(link)
      if (link === fullLink.value) shortLink.value = short
    } catch {
      await showFailure()
    } finally {
      isShortening.value = false
    }
  }

  return {
    typedLink,
    tags,
    fullLink,
    shortLink,
    isKnown,
    isLoading,
    isShortening,
    isValid,
    typeLink,
    typeTag,
    shorten,
  }
}
