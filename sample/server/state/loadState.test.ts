/*
 * Runs the state store against real temporary folders and judges it by what a second load of the
 * same folder returns. The first test makes saving fail once while serializing and once while
 * writing, and expects the failed change to disappear from memory. The second starts from a
 * hand-written `state.json` that still contains study materials.
 */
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

test('changes that cannot be saved are undone, and later changes are saved', () => {
  const folder = createFolder()
  const { state, saveState } = loadState(folder)
  const readIds = (): string[] => loadState(folder).state.accounts.map(({ id }) => id)
  // Looks up `state.accounts` on each call, because undoing a failed save replaces that array with
  // a newly parsed one.
  const addAccount = (id: string, fields = {}) => state.accounts.push({ ...createGuest(id), ...fields })
  addAccount('first')
  saveState()

  const circularData: Record<string, unknown> = {}
  // `JSON.stringify` throws on a cycle, so this save fails before `state.json` is touched.
  circularData.self = circularData
  addAccount('not serializable', { demographicData: circularData })
  expect(saveState).toThrow()
  addAccount('second')
  saveState()
  expect(readIds()).toEqual(['first', 'second'])

  // A folder with the name of the temporary file makes writing fail, as on a full disk.
  const blockingFolder = join(folder, 'state.json.new')
  mkdirSync(blockingFolder)
  addAccount('not written')
  expect(saveState).toThrow()
  // Passes although the folder still blocks writing: after the undo, the JSON equals the saved
  // text, so nothing is written.
  expect(saveState).not.toThrow()
  rmSync(blockingFolder, { recursive: true })
  addAccount('third')
  saveState()
  expect(readIds()).toEqual(['first', 'second', 'third'])
})

test('study materials from an older state file are moved to their own files', () => {
  const folder = createFolder()
  const path = join(folder, 'state.json')
  const createMaterials = (userId: string, bookId: string) => ({
    userId,
    bookId,
    comments: [],
    essayTask: [],
    test: [],
  })
  const old = createMaterials('a', 'one')
  const removed = createMaterials('b', 'one')
  const added = createMaterials('a', 'two')
  writeFileSync(path, JSON.stringify({ studyMaterials: [old, removed] }))
  const { state, saveState } = loadState(folder)
  expect(state.studyMaterials).toEqual([old, removed])
  // Items are compared by identity, so the loaded copies count as changed too. User a's file is
  // rewritten with two entries, and user b, who has none left, loses theirs.
  state.studyMaterials = [old, added]
  saveState()
  expect(loadState(folder).state.studyMaterials).toEqual([old, added])
  expect(JSON.parse(readFileSync(path, 'utf8'))).not.toHaveProperty('studyMaterials')
})
