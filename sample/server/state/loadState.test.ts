import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { createGuest } from '../sessions/createSession'
import { loadState } from './loadState'

function createFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'state-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  return folder
}

test('what cannot be written is undone, and whatever comes after it is kept', () => {
  const folder = createFolder()
  const { state, saveState } = loadState(folder)
  const readIds = (): string[] => loadState(folder).state.accounts.map(({ id }) => id)
  const add = (id: string, fields = {}) => state.accounts.push({ ...createGuest(id), ...fields })
  add('first')
  saveState()

  const circle: Record<string, unknown> = {}
  circle.self = circle
  add('unwritable', { demographicData: circle })
  expect(saveState).toThrow()
  add('second')
  saveState()
  expect(readIds()).toEqual(['first', 'second'])

  // As on a full disk.
  const blocked = join(folder, 'state.json.new')
  mkdirSync(blocked)
  add('unstored')
  expect(saveState).toThrow()
  expect(saveState).not.toThrow()
  rmSync(blocked, { recursive: true })
  add('third')
  saveState()
  expect(readIds()).toEqual(['first', 'second', 'third'])
})

test('study materials come out of an older state, and are written down apart from what others do', () => {
  const folder = createFolder()
  const path = join(folder, 'state.json')
  const write = (userId: string, bookId: string) => ({
    userId,
    bookId,
    comments: [],
    essayTask: [],
    test: [],
  })
  const [one, two, gone] = [write('a', 'one'), write('a', 'two'), write('b', 'one')]
  writeFileSync(path, JSON.stringify({ studyMaterials: [one, gone] }))
  const { state, saveState } = loadState(folder)
  expect(state.studyMaterials).toEqual([one, gone])
  state.studyMaterials = [one, two]
  saveState()
  expect(loadState(folder).state.studyMaterials).toEqual([one, two])
  expect(JSON.parse(readFileSync(path, 'utf8'))).not.toHaveProperty('studyMaterials')
})
