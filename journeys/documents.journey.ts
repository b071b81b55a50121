import { expect, test } from 'vitest'
import { useDocuments, type Device } from './documents/useDocuments'

const documents = useDocuments()

const addBookmark = (device: Device, id: string) =>
  device.ask('post', 'BookmarksController', 'set', { bookId: 'b1', materials: { bookmark: { id } } })

const bookmarks = (device: Device) =>
  device.page.evaluate(async () => {
    const { agentStorage } = window.documents
    const [document] = await agentStorage.db.userRW().getAllByPrefix('bookmarks-b1')
    return (document as { bookmarks?: { id: string }[] } | undefined)?.bookmarks?.map(({ id }) => id).sort()
  })

test('a bookmark reaches the other device by itself', async () => {
  const room = await documents.openRoom()
  const [one, two] = await Promise.all([room.openDevice(), room.openDevice()])
  await Promise.all([one.signIn('ann'), two.signIn('ann')])
  expect(await addBookmark(one, 'x')).toMatchObject({ ok: true })
  await expect.poll(() => bookmarks(two), { timeout: 10000 }).toEqual(['x'])
  expect(await two.page.evaluate(() => window.documents.arrivals)).toBe(1)
  for (const { page } of [one, two])
    expect(await page.locator('body[data-sync-user_rw=started]').count()).toBe(1)

  await Promise.all([one, two].map(({ page }) => page.context().setOffline(true)))
  await Promise.all([addBookmark(one, 'y'), addBookmark(two, 'z')])
  await Promise.all([one, two].map(({ page }) => page.context().setOffline(false)))
  for (const device of [one, two]) {
    await expect.poll(() => bookmarks(device), { timeout: 10000 }).toEqual(['x', 'y', 'z'])
  }
})
