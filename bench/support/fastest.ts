const WARM_UP = 3
const RUNS = 15
/** In ms; a browser's clock is coarse. */
const SHORTEST_SAMPLE = 10

async function sample(work: () => unknown, repeats: number): Promise<number> {
  const start = performance.now()
  for (let repeat = 0; repeat < repeats; repeat += 1) await work()
  return (performance.now() - start) / repeats
}

/** The fastest run of each, in ms. They take turns, so that a busy machine is as busy for all of them. */
export async function fastestOfEach(...works: (() => unknown)[]): Promise<number[]> {
  const runs = works.map((work) => ({ work, repeats: 1, best: Infinity }))
  for (let run = -WARM_UP; run < RUNS; run += 1) {
    for (const entry of runs) {
      const time = await sample(entry.work, entry.repeats)
      if (run >= 0) entry.best = Math.min(entry.best, time)
      else entry.repeats = Math.ceil(SHORTEST_SAMPLE / Math.max(time, 0.1))
    }
  }
  return runs.map(({ best }) => best)
}

/** The fastest run, in ms. */
export const fastest = async (work: () => unknown): Promise<number> => (await fastestOfEach(work))[0] ?? NaN
