import { openFacebookDialog } from '@/compilations/sharing/openFacebookDialog'
import type { SocialSharingContext } from '@/compilations/sharing/SocialSharingContext'
import {
  createTelegramMessage,
  createTelegramPage,
  createTweetPage,
  createViberMessage,
  cutForTelegram,
  type SharedText,
} from '@/compilations/sharing/shareTargets'
import type { IconName } from '@/controls/icons/icons'
import { hasStoreModule, type AppStore } from '@/core/store'
import { openMessenger } from '@/platform/openMessenger'
import { phoneShell } from '@/platform/shells/phoneShell'

interface ShareButton {
  type: 'facebook' | 'twitter' | 'telegram' | 'viber'
  /** A proper name, the same in every language. */
  label: string
  icon: IconName
  color: string
  share: (store: AppStore, shared: SharedText, context: SocialSharingContext) => unknown
}

const isPhone = (store: AppStore): boolean => store.getters['ContextStore/isDevice']

const openPage = (store: AppStore, url: string): Promise<unknown> =>
  store.dispatch('ContextStore/openUrl', { url })

function shareByTelegram(store: AppStore, { link, text: whole }: SharedText): unknown {
  const language = hasStoreModule(store, 'BookStore') ? store.getters['BookStore/getBookLanguage'] : undefined
  const text = cutForTelegram(whole, language)
  if (!isPhone(store)) return openPage(store, createTelegramPage({ link, text }))
  // Its own message link needs a text, and does not work on an iPhone.
  if (!text.trim() || store.getters['ContextStore/isIos']) return phoneShell.share('telegram', text, link)
  return openMessenger(createTelegramMessage({ link, text }))
}

/** Where a link can be sent to, in the order of the buttons. */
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
        : openPage(store, createTweetPage(shared)),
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
        : openMessenger(createViberMessage(shared)),
  },
]
