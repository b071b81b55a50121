import { describe, expect, test } from 'vitest'
import { chooseFileMaps } from '@/assets/publication/chooseFileMaps'
import { ContentTable } from '@/assets/publication/ContentTable'
import type { FileMap } from '@/assets/publication/FileMap'
import { PublicationTrackingItem } from '@/assets/publication/PublicationTrackingItem'
import { parseFileMap, removeUnusedFiles } from '@/assets/publication/parseFileMap'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { type AssetSource, AssetSources } from '@/core/constants/files/AssetSources'
import { AssetTypes } from '@/core/constants/files/AssetTypes'

const { FS, LOCAL_DB, REMOTE } = AssetSources

const createMap = (
  source: AssetSource,
  map: FileMap['map'],
  version = '1',
  date = '2024-01-01',
): FileMap => ({
  version,
  date,
  source,
  map,
  assets: { content: ['index.json'], audio: Object.keys(map).filter((name) => name.endsWith('.m4a')) },
})

function createItem(
  oldFiles: FileMap['map'],
  newFiles: FileMap['map'],
  localFiles: string[],
): PublicationTrackingItem {
  const table = new ContentTable({ files: localFiles }, FS)
  return new PublicationTrackingItem('b', createMap(FS, oldFiles), createMap(REMOTE, newFiles, '2'), [table])
}

const describeUpdate = ({ updateInfo: { download, remove } }: PublicationTrackingItem) => ({
  download: download.map(({ logicalName, source, hash }) => [logicalName, source, hash].join(' ')),
  remove: remove.map(({ logicalName, source, hash }) => [logicalName, source, hash].join(' ')),
})

describe('file maps', () => {
  const localMap = createMap(FS, {})
  const remoteMap = createMap(REMOTE, {}, '2', '2024-02-01')
  const databaseMap = createMap(LOCAL_DB, {}, '2', '2023-01-01')
  const mapWithoutVersion = createMap(FS, {}, '')
  test.each([
    [
      'chooses the device for reading and the server for the update if the server is newer',
      [localMap, remoteMap],
      FS,
      REMOTE,
    ],
    [
      'ignores the server if the device has a newer version',
      [createMap(FS, {}, '3', '2024-03-01'), remoteMap],
      FS,
      FS,
    ],
    ['ignores the database if the device has a newer compilation', [localMap, databaseMap], FS, FS],
    ['ignores a file map without a version', [mapWithoutVersion, remoteMap], REMOTE, REMOTE],
  ])('chooseFileMaps %s', (_title, candidates, read, update) => {
    const { readMap, updateMap } = chooseFileMaps(candidates) ?? {}
    expect([readMap?.source, updateMap?.source]).toEqual([read, update])
  })

  test('chooseFileMaps returns undefined if no file map has a version', () =>
    expect(chooseFileMaps([mapWithoutVersion])).toBeUndefined())
})

test('files whose stored names lead out of the publication folder are removed from the file map', () => {
  const fileMap = createMap(REMOTE, {
    'index.json': '../index.json',
    'para_1.m4a': { fileHash: 'a', externalPublicationId: 'x/y' },
    'para_2.m4a': { fileHash: 'b', externalPublicationId: 'other' },
  })
  const { map, assets } = parseFileMap(fileMap, REMOTE)
  expect(Object.keys(map)).toEqual(['para_2.m4a'])
  expect(assets).toEqual({ content: [], audio: ['para_2.m4a'] })
})

test('images in the format that the browser does not use are removed from the file map', () => {
  const cover = ['cover_96x126.webp', 'cover_96x126.png']
  const map = { 'cover_96x126.webp': 'a', 'cover_96x126.png': 'b', 'wordIds.json': 'c' }
  const fileMap = { ...createMap(FS, map), assets: { content: ['wordIds.json'], cover, image: [] } }
  const kept = removeUnusedFiles(fileMap, '.webp')
  expect(kept.map).toEqual({ 'cover_96x126.webp': 'a' })
  expect(kept.assets).toEqual({ content: [], cover: ['cover_96x126.webp'], image: [] })
  expect(() => removeUnusedFiles(createMap(FS, map), '.webp')).toThrow()
})

describe('updates', () => {
  const oldFiles = { 'index.json': 'i1', 'para_1.m4a': 'a1', 'para_2.m4a': 'a2' }
  test.each([
    ['changes nothing if all files are the same', oldFiles, ['i1'], [], []],
    [
      'replaces a changed file',
      { ...oldFiles, 'index.json': 'i2' },
      ['i1'],
      ['index.json remote i2'],
      ['index.json fs i1'],
    ],
    ['skips a changed file that was never downloaded', { ...oldFiles, 'para_1.m4a': 'a9' }, ['i1'], [], []],
    [
      'deletes a file that the new version does not have',
      { 'index.json': 'i1', 'para_1.m4a': 'a1' },
      ['a2'],
      [],
      ['para_2.m4a fs a2'],
    ],
    ['downloads a new file', { ...oldFiles, 'para_3.m4a': 'a3' }, ['i1'], ['para_3.m4a remote a3'], []],
  ])('an update %s', (_title, newFiles, localFiles, download, remove) => {
    const item = createItem(oldFiles, newFiles, localFiles)
    expect(describeUpdate(item)).toEqual({ download, remove })
    expect(item.progress).toBe(1)
  })

  test('an update keeps an audio file that now belongs to another paragraph', () => {
    const newFiles = { 'index.json': 'i1', 'para_1.m4a': 'a0', 'para_2.m4a': 'a1', 'para_3.m4a': 'a2' }
    const item = createItem(oldFiles, newFiles, ['i1', 'a1', 'a2'])
    item.updateInfo.optimize()
    expect(describeUpdate(item)).toEqual({
      download: ['para_1.m4a remote a0'],
      remove: [],
    })
  })
})

test('locateFile returns the source and path of a file, and throws for unknown files', () => {
  const map = {
    'index.json': 'i1',
    'para_1.m4a': { fileHash: 'a1', externalPublicationId: 'other' },
    'para_2.m4a': '',
  }
  const item = createItem(map, { ...map, 'para_3.m4a': 'a3' }, ['i1'])
  expect(item.locateFile('index.json')).toEqual({ path: 'b/i1', source: FS })
  expect(item.locateFile('para_1.m4a')).toEqual({ path: 'other/a1', source: REMOTE })
  for (const name of ['para_2.m4a', 'para_3.m4a', 'unknown']) {
    expect(() => item.locateFile(name)).toThrow(
      expect.objectContaining({ type: ErrorTypes.EMPTY_FILE_SOURCE }),
    )
  }
  expect(item.getAssetSourceByName(AssetTypes.CONTENT)).toBe(FS)
  item.switchAssetInfo('index.json', 'para_1.m4a')
  expect(item.locateFile('index.json').path).toBe('other/a1')
})
