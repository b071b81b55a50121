import type { Configuration } from '@/core/configuration/BuiltInConfiguration'

/** A link with an optional text. */
export interface SharedText {
  link: string
  text: string
}

type FacebookSettings = Configuration['socialSharing']['facebook']

/** The longest text, in characters, with which Telegram accepts a URL. */
const MAX_TELEGRAM_LENGTH = 1250
/** Shorter, because each letter of these languages takes at least six characters in a URL. */
const MAX_TELEGRAM_LENGTH_BY_LANGUAGE: Partial<Record<string, number>> = { ar: 200, fa: 200 }

const buildUrl = (baseUrl: string, parameters: Record<string, string>): string => {
  const pairs = Object.entries(parameters).map(([name, value]) => `${name}=${encodeURIComponent(value)}`)
  return `${baseUrl}?${pairs.join('&')}`
}

/** Shortens a text for a Telegram URL. Does not split characters that consist of two code units, such as emoji. */
export const truncateForTelegram = (text: string, language = ''): string =>
  [...text].slice(0, MAX_TELEGRAM_LENGTH_BY_LANGUAGE[language] ?? MAX_TELEGRAM_LENGTH).join('')

export const createTelegramUrl = ({ link, text }: SharedText): string =>
  buildUrl('https://t.me/share/url', text ? { url: link, text } : { url: link })

/** Returns a URL that opens the Telegram application on a phone. */
export const createTelegramAppUrl = ({ link, text }: SharedText): string =>
  buildUrl('tg://msg', { text: `${text}\n\n${link}` })

export const createTweetUrl = ({ link, text }: SharedText): string =>
  buildUrl('https://twitter.com/intent/tweet', { text, url: link })

/** Returns a URL that opens the Viber application. */
export const createViberUrl = ({ link, text }: SharedText): string =>
  buildUrl('viber://forward', { text: text ? `${text}\n${link}` : link })

/** Phones use the feed dialog, which only receives the link. */
export function createFacebookUrl(
  settings: FacebookSettings,
  { link, text, imageUrl }: SharedText & { imageUrl: string },
  isMobile: boolean,
): string {
  if (isMobile) {
    return buildUrl(settings.dialogFeedHref, {
      app_id: settings.appId,
      display: settings.dialogRenderMethod,
      link,
      redirect_uri: settings.closeURL,
    })
  }
  return buildUrl(settings.dialogHref, {
    app_id: settings.appId,
    display: settings.dialogRenderMethod,
    action_type: settings.dialogActionType,
    action_properties: JSON.stringify({ object: { 'og:url': link, 'og:image': imageUrl }, quote: text }),
    redirect_uri: settings.closeURL,
  })
}
