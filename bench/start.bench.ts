import { test } from 'vitest'
import { useApplication } from '../journeys/support/useApplication'
import { getMedian } from './support/getMedian'

const application = useApplication()
const ROUNDS = 5

async function measureStartTime(): Promise<number> {
  const page = await application.open()
  const mark = await page.waitForFunction(() => performance.getEntriesByName('storesInit')[0]?.startTime)
  const time = (await mark.jsonValue()) ?? NaN
  await page.context().close()
  return time
}

test('prints how long the application takes to start', async () => {
  const times: number[] = []
  for (let round = 0; round < ROUNDS; round += 1) times.push(await measureStartTime())
  console.log(`Start of the application: ${Math.round(getMedian(times))} ms (median of ${ROUNDS})`)
})
