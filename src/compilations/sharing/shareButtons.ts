import { openFacebookDialog } from '@/compilations/sharing/openFacebookDialog'
import type { SocialSharingContext } from '@/compilations/sharing/SocialSharingContext'
import {
  createTelegramAppUrl,
  createTelegramUrl,
  createTweetUrl,
  createViberUrl,
  truncateForTelegram,
  type SharedText,
} from '@/compilations/sharing/shareUrls'
import type { IconName } from '@/controls/icons/icons'
import { hasStoreModule, type AppStore } from '@/core/store'
import { openMessenger } from '@/platform/openMessenger'
import { phoneShell } from '@/platform/shells/phoneShell'

interface ShareButton {
  type: 'facebook' | 'twitter' | 'telegram' | 'viber'
  /** The name of the service, which is not translated. */
  label: string
  icon: IconName
  color: string
  share: (store: AppStore, shared: SharedText, context: SocialSharingContext) => unknown
}

const isPhone = (store: AppStore): boolean => store.getters['ContextStore/isDevice']

const openUrl = (store: AppStore, url: string): Promise<unknown> =>
  store.dispatch('ContextStore/openUrl', { url })

function shareByTelegram(store: AppStore, { link, text: fullText }: SharedText): unknown {
  const language = hasStoreModule(store, 'BookStore') ? store.getters['BookStore/getBookLanguage'] : undefined
  const text = truncateForTelegram(fullText, language)
  if (!isPhone(store)) return openUrl(store, createTelegramUrl({ link, text }))
  // The URL that opens the Telegram application requires a text, and does not work on iPhones.
  if (!text.trim() || store.getters['ContextStore/isIos']) return phoneShell.share('telegram', text, link)
  return openMessenger(createTelegramAppUrl({ link, text }))
}

/** The services with which a link can be shared, in the order of their buttons. */
export const shareButtons: ShareButton[] = [
  {
    type: 'facebook',
    label: 'Facebook',
    icon: 'ico-pic-fb',
    color: '#1977f3',
    share: (store, shared, context) => openFacebookDialog(store, context, shared),
  },
  {
    type: 'twitter',
    label: 'Twitter',
    icon: 'ico-soc-twitter',
    color: '#000000',
    share: (store, shared) =>
      isPhone(store)
        ? phoneShell.share('twitter', shared.text, shared.link)
        : openUrl(store, createTweetUrl(shared)),
  },
  {
    type: 'telegram',
    label: 'Telegram',
    icon: 'ico-soc-telegram',
    color: '#2aabee',
    share: shareByTelegram,
  },
  {
    type: 'viber',
    label: 'Viber',
    icon: 'pic-viber',
    color: '#9179ee',
    share: (store, shared) =>
      isPhone(store)
        ? phoneShell.share('viber', shared.text, shared.link)
        : openMessenger(createViberUrl(shared)),
  },
]
