import { afterEach, expect, test, vi } from 'vitest'
import { AssetsManager } from '@/assets/AssetsManager'
import { FilesHandling } from '@/assets/files/FilesHandling'
import { ReadOptionsHelper } from '@/assets/files/ReadOptions'
import { AssetSources } from '@/core/constants/files/AssetSources'
import { AssetStrategy } from '@/core/constants/files/AssetStrategy'
import { RequestService } from '@/data/RequestService'

const narratedExcerpt = { type: 'Selection', alignment: [[[0, 100]], ['3.0.4']] }
const items = [
  { _id: 'a', type: 'Section', title: 'One' },
  { _id: 'b', ...narratedExcerpt, audio: 'https://files.test/files/b1/x.m4a?RunId=1' },
  { _id: 'c', ...narratedExcerpt, audio: 'https://files.test/files/b2/y.m4a' },
  { _id: 'd', ...narratedExcerpt, audio: 'https://files.test/files/b2/y' },
  { _id: 'e', type: 'Selection', audio: '' },
]
const modifiedAt = Date.UTC(2024, 4, 6, 7, 8, 9, 123)
let revision = 0

function mockServer(): void {
  vi.spyOn(RequestService, 'request').mockImplementation(async (_method, _controller, action) => {
    // Each request returns a new revision, as if the compilation had been edited since the last one.
    const compilation = { _id: 'compilation-1', _rev: `${++revision}-a`, modifiedAt, items: [...'abcde'] }
    const data = action === 'getCompilationById' ? compilation : items
    return { ok: true, status: 200, statusText: 'OK', data: data as never }
  })
}

const read = (name: string): Promise<unknown> =>
  FilesHandling.readFile(
    { path: `compilation-1/${name}`, source: AssetSources.LOCAL_DB },
    ReadOptionsHelper.getParsedJsonOptions(),
  )

afterEach(() => vi.restoreAllMocks())

test('the files of a compilation are built from its records', async () => {
  mockServer()
  expect(await read('publication.json')).toMatchObject({
    map: {
      'para_2.m4a': { fileHash: 'x.m4a', externalPublicationId: 'b1' },
      'para_3.m4a': { fileHash: 'y.m4a', externalPublicationId: 'b2' },
    },
    assets: { audio: ['para_2.m4a', 'para_3.m4a'], cover: [] },
    date: '2024-05-06 07:08',
  })
  expect(await read('alignment.dat')).toMatchObject([
    { paraId: 'para_2' },
    { paraId: 'para_3' },
    { paraId: 'para_4' },
  ])
  expect(await read('meta.json')).toMatchObject({ _id: 'compilation-1', audio: true })
  expect(await read('0-z__content.html?x=1')).toEqual(items)
  await expect(read('index.json')).rejects.toThrow('unsuported data')
})

test('a compilation that was edited since it was last opened is loaded again', async () => {
  mockServer()
  const before = await read('meta.json')
  expect(await read('meta.json')).not.toEqual(before)
})

test('all files of a compilation are built from the same revision', async () => {
  mockServer()
  await AssetsManager.init({
    downloadUrl: 'https://files.test/',
    assetStretagy: AssetStrategy.OFFLINE_SOURCE,
  })
  expect(JSON.parse(await AssetsManager.readFile('compilation-1', 'content.html'))).toHaveLength(5)
  const before = revision
  await AssetsManager.readBookMetaFile('compilation-1')
  expect(revision).toBe(before)
})
