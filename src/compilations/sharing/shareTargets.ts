import type { Configuration } from '@/core/configuration/BuiltInConfiguration'

export interface SharedText {
  link: string
  text: string
}

type FacebookSettings = Configuration['socialSharing']['facebook']

const MAX_TEXT = 1250
/** Scripts whose letters take six signs and more in an address. */
const MAX_TEXT_OF_LANGUAGE: Partial<Record<string, number>> = { ar: 200, fa: 200 }

const withFields = (address: string, fields: Record<string, string>): string => {
  const pairs = Object.entries(fields).map(([name, value]) => `${name}=${encodeURIComponent(value)}`)
  return `${address}?${pairs.join('&')}`
}

/** As much of a text as fits into an address that Telegram takes. Half a sign would fit into none. */
export const cutForTelegram = (text: string, language = ''): string =>
  [...text].slice(0, MAX_TEXT_OF_LANGUAGE[language] ?? MAX_TEXT).join('')

export const createTelegramPage = ({ link, text }: SharedText): string =>
  withFields('https://t.me/share/url', { url: link, ...(text && { text }) })

/** Opens the application on the phone. */
export const createTelegramMessage = ({ link, text }: SharedText): string =>
  withFields('tg://msg', { text: `${text}\n\n${link}` })

export const createTweetPage = ({ link, text }: SharedText): string =>
  withFields('https://twitter.com/intent/tweet', { text, url: link })

export const createViberMessage = ({ link, text }: SharedText): string =>
  withFields('viber://forward', { text: text ? `${text}\n${link}` : link })

/** Phones get the dialog that they can show. */
export function createFacebookDialog(
  settings: FacebookSettings,
  { link, text, picture }: SharedText & { picture: string },
  isMobile: boolean,
): string {
  const { appId: app_id, dialogRenderMethod: display, closeURL: redirect_uri } = settings
  if (isMobile) return withFields(settings.dialogFeedHref, { app_id, display, link, redirect_uri })
  return withFields(settings.dialogHref, {
    app_id,
    display,
    action_type: settings.dialogActionType,
    action_properties: JSON.stringify({ object: { 'og:url': link, 'og:image': picture }, quote: text }),
    redirect_uri,
  })
}
