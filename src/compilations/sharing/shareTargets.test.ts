import { expect, test } from 'vitest'
import {
  createFacebookDialog,
  createTelegramMessage,
  createTelegramPage,
  createTweetPage,
  createViberMessage,
  cutForTelegram,
} from '@/compilations/sharing/shareTargets'

const shared = { link: 'https://s.test/1/?a=b&c', text: 'salt & pepper #1' }
const facebook = {
  appId: '7',
  dialogHref: 'https://f.test/share',
  dialogFeedHref: 'https://f.test/feed',
  dialogRenderMethod: 'touch',
  dialogActionType: 'og.shares',
  closeURL: 'https://r.test/close/',
}
const readField = (address: string, name: string) => new URL(address).searchParams.get(name)

test.each([
  [createTelegramPage, { url: shared.link, text: shared.text }],
  [createTelegramMessage, { text: `${shared.text}\n\n${shared.link}` }],
  [createTweetPage, { url: shared.link, text: shared.text }],
  [createViberMessage, { text: `${shared.text}\n${shared.link}` }],
])('a text with signs of its own arrives whole: %o', (create, fields) => {
  expect(Object.fromEntries(new URL(create(shared)).searchParams)).toEqual(fields)
})

test('without a text the link goes alone', () => {
  const alone = { ...shared, text: '' }
  expect(readField(createViberMessage(alone), 'text')).toBe(shared.link)
  expect(readField(createTelegramPage(alone), 'text')).toBeNull()
})

test.each([
  ['ar', 200],
  ['fa', 200],
  ['en', 1250],
  [undefined, 1250],
])('of a long text in %s Telegram gets %i letters', (language, length) => {
  expect(cutForTelegram('🧂'.repeat(5000), language)).toBe('🧂'.repeat(length))
})

test('a phone gets the small dialog, everybody else one with picture and quote', () => {
  const book = { ...shared, picture: 'https://s.test/cover.webp' }
  expect(readField(createFacebookDialog(facebook, book, true), 'link')).toBe(shared.link)
  const dialog = createFacebookDialog(facebook, book, false)
  expect(dialog).toMatch(/^https:\/\/f\.test\/share\?app_id=7&display=touch&action_type=og\.shares&/)
  expect(JSON.parse(readField(dialog, 'action_properties') ?? '')).toEqual({
    object: { 'og:url': shared.link, 'og:image': book.picture },
    quote: shared.text,
  })
})
