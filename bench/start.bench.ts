import { test } from 'vitest'
import { useApplication } from '../journeys/support/useApplication'
import { median } from './support/median'

const application = useApplication()
const ROUNDS = 5

async function measureStart(): Promise<number> {
  const page = await application.open()
  const mark = await page.waitForFunction(() => performance.getEntriesByName('storesInit')[0]?.startTime)
  const time = (await mark.jsonValue()) ?? NaN
  await page.context().close()
  return time
}

test('from the navigation to the end of the start', async () => {
  const times: number[] = []
  for (let round = 0; round < ROUNDS; round += 1) times.push(await measureStart())
  console.log(`Start of the application: ${Math.round(median(times))} ms (median of ${ROUNDS})`)
})
