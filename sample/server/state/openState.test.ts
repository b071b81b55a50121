/*
 * Checks on a real temporary folder that a failed `keep` takes back the change in memory, so that
 * it neither reaches the disk nor blocks later ones. Results are read by opening the folder again.
 */
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { newGuest } from '../sessions/createSession'
import { openState } from './openState'

test('what cannot be written is undone, and whatever comes after it is kept', () => {
  const folder = mkdtempSync(join(tmpdir(), 'state-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const { state, keep } = openState(folder)
  const readIds = (): string[] => openState(folder).state.accounts.map(({ id }) => id)
  const add = (id: string, fields = {}) => state.accounts.push({ ...newGuest(id), ...fields })
  add('first')
  keep()

  const circle: Record<string, unknown> = {}
  // The cycle makes `JSON.stringify` throw before any file is written.
  circle.self = circle
  add('unwritable', { demographicData: circle })
  expect(keep).toThrow()
  add('second')
  keep()
  expect(readIds()).toEqual(['first', 'second'])

  // As on a full disk.
  const blocked = join(folder, 'state.json.new')
  mkdirSync(blocked)
  add('unstored')
  expect(keep).toThrow()
  // The undone state serializes to the text already written, so `keep` returns before it reaches
  // the blocked path.
  expect(keep).not.toThrow()
  rmSync(blocked, { recursive: true })
  add('third')
  keep()
  expect(readIds()).toEqual(['first', 'second', 'third'])
})
