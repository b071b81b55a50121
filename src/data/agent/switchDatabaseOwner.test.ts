import PouchDB from 'pouchdb-browser'
import { expect, onTestFinished, test } from 'vitest'
import { switchDatabaseOwner } from '@/data/agent/switchDatabaseOwner'
import type { Pouch } from '@/data/agent/loadPouch'

let devices = 0

/** A device that can fail before the step of that number, and then knows only what was written. */
function openDevice() {
  const prefix = `claim-${Date.now()}-${devices++}-`
  const open = (name: string): Pouch => new PouchDB(prefix + name)
  onTestFinished(async () => {
    await Promise.all(['user_rw', 'unsent_ann', 'unsent_ben'].map((name) => open(name).destroy()))
  })

  async function claim(owner: string, failingStep = Infinity): Promise<void> {
    let steps = 0
    const openFailing = (name: string): Pouch => {
      const pouch = open(name)
      for (const method of ['put', 'destroy'] as const) {
        const step = pouch[method].bind(pouch) as () => Promise<unknown>
        const run = (...args: []) =>
          steps++ === failingStep ? Promise.reject(new Error('no power')) : step(...args)
        Object.assign(pouch, { [method]: run })
      }
      return pouch
    }
    await switchDatabaseOwner({
      open: openFailing,
      name: 'user_rw',
      owner,
      isGuest: false,
      isForeign: true,
      dismiss: () => undefined,
    })
  }

  return {
    claim,
    write: (id: string) => open('user_rw').put({ _id: id }),
    read: async () => (await open('user_rw').allDocs()).rows.map(({ id }) => id),
  }
}

test.each([0, 1, 2, 3])(
  'a device that fails at step %i mixes up no documents, and loses none',
  async (step) => {
    const { claim, write, read } = openDevice()
    await claim('ann')
    await write('of ann')
    await expect(claim('ben', step)).rejects.toThrow('no power')
    await claim('ben')
    expect(await read()).toEqual([])
    await write('of ben')
    await expect(claim('ann', step)).rejects.toThrow('no power')
    await claim('ann')
    expect(await read()).toEqual(['of ann'])
    await claim('ben')
    expect(await read()).toEqual(['of ben'])
  },
)
