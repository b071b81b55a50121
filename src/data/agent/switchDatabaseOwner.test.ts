import PouchDB from 'pouchdb-browser'
import { expect, onTestFinished, test } from 'vitest'
import { switchDatabaseOwner } from '@/data/agent/switchDatabaseOwner'
import type { Pouch } from '@/data/agent/loadPouch'

let deviceCount = 0

/** Simulates a device on which the page can close before a given write. After that, only the stored data is left. */
function openDevice() {
  const prefix = `owner-${Date.now()}-${deviceCount++}-`
  const open = (name: string): Pouch => new PouchDB(prefix + name)
  onTestFinished(async () => {
    await Promise.all(['user_rw', 'unsent_ann', 'unsent_ben'].map((name) => open(name).destroy()))
  })

  async function switchOwner(owner: string, failingStep = Infinity): Promise<void> {
    let steps = 0
    const openFailing = (name: string): Pouch => {
      const pouch = open(name)
      for (const method of ['put', 'bulkDocs', 'destroy'] as const) {
        const runStep = pouch[method].bind(pouch) as () => Promise<unknown>
        const runOrFail = (...args: []) =>
          steps++ === failingStep ? Promise.reject(new Error('page closed')) : runStep(...args)
        Object.assign(pouch, { [method]: runOrFail })
      }
      return pouch
    }
    await switchDatabaseOwner({
      open: openFailing,
      owner,
      isGuest: false,
      isForeign: true,
      closeDatabasesInOtherTabs: () => undefined,
    })
  }

  return {
    switchOwner,
    save: (id: string) => open('user_rw').put({ _id: id }),
    listIds: async () => (await open('user_rw').allDocs()).rows.map(({ id }) => id),
  }
}

test.each([0, 1, 2, 3, 4, 5, 6])(
  'no documents are lost or mixed up if the page closes at step %i of changing the owner',
  async (step) => {
    const { switchOwner, save, listIds } = openDevice()
    await switchOwner('ann')
    await save('of ann')
    await expect(switchOwner('ben', step)).rejects.toThrow('page closed')
    await switchOwner('ben')
    expect(await listIds()).toEqual([])
    await save('of ben')
    await expect(switchOwner('ann', step)).rejects.toThrow('page closed')
    await switchOwner('ann')
    expect(await listIds()).toEqual(['of ann'])
    await switchOwner('ben')
    expect(await listIds()).toEqual(['of ben'])
  },
)
