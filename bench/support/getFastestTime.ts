const WARM_UP_RUNS = 3
const RUNS = 15
/** In ms. Shorter times can't be measured reliably, because the clock of browsers is not precise enough. */
const SHORTEST_SAMPLE = 10

async function measureSample(work: () => unknown, repeats: number): Promise<number> {
  const start = performance.now()
  for (let repeat = 0; repeat < repeats; repeat += 1) await work()
  return (performance.now() - start) / repeats
}

/** Returns the fastest time of each function in ms. They run in turns, so that a busy machine affects all of them. */
export async function getFastestTimes(...functions: (() => unknown)[]): Promise<number[]> {
  const runs = functions.map((work) => ({ work, repeats: 1, fastest: Infinity }))
  for (let run = -WARM_UP_RUNS; run < RUNS; run += 1) {
    for (const entry of runs) {
      const time = await measureSample(entry.work, entry.repeats)
      // The warm-up also shows how often a short function must be repeated.
      if (run >= 0) entry.fastest = Math.min(entry.fastest, time)
      else entry.repeats = Math.ceil(SHORTEST_SAMPLE / Math.max(time, 0.1))
    }
  }
  return runs.map(({ fastest }) => fastest)
}

/** Returns the fastest time of several runs, in ms. */
export const getFastestTime = async (work: () => unknown): Promise<number> =>
  (await getFastestTimes(work))[0] ?? NaN
