import type { Page } from 'playwright-core'
import { getTestServer, type TestServer } from '../../sample/server/testing/getTestServer'

/** Starts a new back end that only the browser profile of this page uses, and returns functions that control it. */
export async function startBackEndForPage(page: Page, url: string): Promise<TestServer> {
  const { origin } = new URL(url)
  const backEndId = await getTestServer(origin).startNewBackEnd()
  await page.context().addCookies([{ name: 'sample-server', value: backEndId, url: origin }])
  return getTestServer(origin, backEndId)
}
