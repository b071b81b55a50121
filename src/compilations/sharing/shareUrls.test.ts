import { expect, test } from 'vitest'
import {
  createFacebookUrl,
  createTelegramAppUrl,
  createTelegramUrl,
  createTweetUrl,
  createViberUrl,
  truncateForTelegram,
} from '@/compilations/sharing/shareUrls'

const shared = { link: 'https://s.test/1/?a=b&c', text: 'salt & pepper #1' }
const facebook = {
  appId: '7',
  dialogHref: 'https://f.test/share',
  dialogFeedHref: 'https://f.test/feed',
  dialogRenderMethod: 'touch',
  dialogActionType: 'og.shares',
  closeURL: 'https://r.test/close/',
}
const getParameter = (url: string, name: string) => new URL(url).searchParams.get(name)

test.each([
  [createTelegramUrl, { url: shared.link, text: shared.text }],
  [createTelegramAppUrl, { text: `${shared.text}\n\n${shared.link}` }],
  [createTweetUrl, { url: shared.link, text: shared.text }],
  [createViberUrl, { text: `${shared.text}\n${shared.link}` }],
])('%o encodes special characters in the link and the text', (createUrl, parameters) => {
  expect(Object.fromEntries(new URL(createUrl(shared)).searchParams)).toEqual(parameters)
})

test('without a text, the URL contains only the link', () => {
  const onlyLink = { ...shared, text: '' }
  expect(getParameter(createViberUrl(onlyLink), 'text')).toBe(shared.link)
  expect(getParameter(createTelegramUrl(onlyLink), 'text')).toBeNull()
})

test.each([
  ['ar', 200],
  ['fa', 200],
  ['en', 1250],
  [undefined, 1250],
])('for Telegram, a long text in the language "%s" is shortened to %i characters', (language, length) => {
  expect(truncateForTelegram('🧂'.repeat(5000), language)).toBe('🧂'.repeat(length))
})

test('the Facebook URL contains an image and a quote, except on phones', () => {
  const book = { ...shared, imageUrl: 'https://s.test/cover.webp' }
  expect(getParameter(createFacebookUrl(facebook, book, true), 'link')).toBe(shared.link)
  const dialog = createFacebookUrl(facebook, book, false)
  expect(dialog).toMatch(/^https:\/\/f\.test\/share\?app_id=7&display=touch&action_type=og\.shares&/)
  expect(JSON.parse(getParameter(dialog, 'action_properties') ?? '')).toEqual({
    object: { 'og:url': shared.link, 'og:image': book.imageUrl },
    quote: shared.text,
  })
})
