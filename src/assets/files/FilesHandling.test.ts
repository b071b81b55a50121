import { beforeEach, describe, expect, test, vi } from 'vitest'
import { FilesHandling } from '@/assets/files/FilesHandling'
import { ReadOptionsHelper } from '@/assets/files/ReadOptions'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { AssetSources } from '@/core/constants/files/AssetSources'
import { FileErrorCodes } from '@/core/constants/files/FileErrorCodes'
import { fileSystem } from '@/platform/fileSystem'

const { FS, FS_TEMP, REMOTE } = AssetSources
const { getBinaryOptions, getUtf8Options, getUtf8ChunkOptions } = ReadOptionsHelper
const textFile = { path: 'book/text', source: FS }

beforeEach(async () => {
  await FilesHandling.init({ downloadUrl: 'https://files.test/' })
  FilesHandling.setRunId('R')
  await FilesHandling.removeAll(FS)
})

describe('files on the device', () => {
  test('text is stored as UTF-8 and can be read by byte range', async () => {
    await FilesHandling.writeFile(textFile, 'Öl 𝄞 سلام')
    expect(await FilesHandling.readFile(textFile, getUtf8Options())).toBe('Öl 𝄞 سلام')
    expect(await FilesHandling.readFile(textFile, getUtf8ChunkOptions({ start: 4, end: 8 }))).toBe('𝄞')
  })

  test('after two simultaneous writes, the file contains the data of the second one', async () => {
    const texts = ['a', 'b'].map((letter) => letter.repeat(3_000_000))
    await Promise.all(texts.map((text) => FilesHandling.writeFile(textFile, text)))
    expect(await FilesHandling.readFile(textFile, getUtf8Options())).toBe(texts[1])
  })

  test('the old file stays readable if writing the new one fails', async () => {
    await FilesHandling.writeFile(textFile, 'old')
    const close = vi.spyOn(FileSystemWritableFileStream.prototype, 'close')
    close.mockRejectedValueOnce(new Error('no space'))
    await expect(FilesHandling.writeFile(textFile, 'new')).rejects.toThrow('no space')
    expect(await FilesHandling.readFile(textFile, getUtf8Options())).toBe('old')
  })

  test('reading a missing file and reading an empty file fail with different errors', async () => {
    const missingFileError = { code: FileErrorCodes.MISSING_FILE_CODE }
    await expect(FilesHandling.readFile(textFile, getUtf8Options())).rejects.toMatchObject(missingFileError)
    await FilesHandling.removeFile(textFile)
    await FilesHandling.writeFile(textFile, '')
    const message = 'Unknown FS Error. Error in fn getFile for path: book/text. '
    await expect(FilesHandling.readFile(textFile, getUtf8Options())).rejects.toThrow(message)
  })

  test('a file can be written into a folder that another tab has deleted', async () => {
    await FilesHandling.writeFile(textFile, 'one')
    const publications = await (await navigator.storage.getDirectory()).getDirectoryHandle('publications')
    await publications.removeEntry('book', { recursive: true })
    await FilesHandling.writeFile(textFile, 'two')
    expect(await FilesHandling.readFile(textFile, getUtf8Options())).toBe('two')
  })

  test('the URL of a file returns its new content after a write', async () => {
    const fetchContent = async () =>
      (await fetch(await FilesHandling.createFileSourcePath(textFile, getBinaryOptions()))).text()
    await FilesHandling.writeFile(textFile, 'one')
    expect(await fetchContent()).toBe('one')
    await FilesHandling.writeFile(textFile, 'two')
    expect(await fetchContent()).toBe('two')
  })

  test('excluded publications are neither counted by getInternalMemory nor deleted by removeAll', async () => {
    await FilesHandling.writeFile(textFile, '12345')
    await FilesHandling.writeFile({ path: 'kept/a', source: FS }, '123')
    await FilesHandling.writeFile({ path: 'owner/copy', source: FS_TEMP }, '12')
    const directories = { book: { size: 5 }, kept: { size: 3 }, tempDir: { size: 2 } }
    expect(await FilesHandling.getInternalMemory(FS)).toEqual({ directories, size: 10 })
    expect(await FilesHandling.getInternalMemory(FS, ['tempDir'])).toMatchObject({ size: 8 })
    await FilesHandling.removeAll(FS, ['kept'])
    expect(await FilesHandling.getInternalMemory(FS)).toEqual({ directories: { kept: { size: 3 } }, size: 3 })
  })

  test('removeAll deletes only files that were written before it was called', async () => {
    const text = 'x'.repeat(8_000_000)
    await FilesHandling.writeFile(textFile, 'old')
    await Promise.all([
      FilesHandling.writeFile({ path: 'book/before', source: FS }, text),
      FilesHandling.writeFile({ path: 'book/narration', source: FS_TEMP }, text),
      FilesHandling.removeAll(FS),
      FilesHandling.writeFile({ path: 'book/after', source: FS }, text),
    ])
    expect(await FilesHandling.listPaths(FS)).toEqual(['book/after'])
  })

  test('the size of the stored files can be read while files are being written and deleted', async () => {
    await FilesHandling.writeFile(textFile, '12345')
    const { list } = fileSystem
    const temporaryFiles = ['deleted', 'text.crswap'].map((name) => ({ name, isFolder: false }))
    vi.spyOn(fileSystem, 'list').mockImplementation(async (path) => [
      ...temporaryFiles,
      ...(await list(path)),
    ])
    expect(await FilesHandling.getInternalMemory(FS)).toEqual({ directories: { book: { size: 5 } }, size: 5 })
    vi.mocked(fileSystem.list).mockRestore()
  })

  test('reading fails with FS_UNAVAILABLE if the browser cannot store files', async () => {
    vi.spyOn(fileSystem, 'isUsable').mockResolvedValueOnce(false)
    await FilesHandling.init({ downloadUrl: '' })
    const failure = { type: ErrorTypes.FS_UNAVAILABLE }
    await expect(FilesHandling.readFile(textFile, getUtf8Options())).rejects.toMatchObject(failure)
  })

  test('isAvailable returns false for the files on the device if the browser cannot write files', async () => {
    const { prototype } = FileSystemFileHandle
    const { createWritable } = prototype
    Reflect.deleteProperty(prototype, 'createWritable')
    await FilesHandling.init({ downloadUrl: '' })
    Object.assign(prototype, { createWritable })
    expect(FilesHandling.isAvailable({ source: FS })).toBe(false)
  })

  test('if one driver fails to open, init opens the others before it throws', async () => {
    const full = Object.assign(new Error('full'), { code: FileErrorCodes.QUOTA_EXCEEDED_ERR })
    vi.spyOn(fileSystem, 'open').mockRejectedValueOnce(full)
    await expect(FilesHandling.init({ downloadUrl: '' })).rejects.toMatchObject({ code: full.code })
    expect([FS, FS_TEMP].map((source) => FilesHandling.isAvailable({ source }))).toEqual([false, true])
  })
})

describe('files on the server', () => {
  test.each([
    ['id/hash', getBinaryOptions(), 'files/id/hash?RunId=R'],
    ['id/publication.json?_=5', getBinaryOptions(), 'files/id/publication.json?_=5&RunId=R'],
    ['id/cover_96x126.webp', getBinaryOptions(), 'files/id/cover_96x126.webp'],
    ['id/hash', getUtf8ChunkOptions({ start: 0, end: 1 }), 'chunked/id/hash'],
  ])(
    'a URL contains the run id, unless it is for an image or a byte range (path: %s)',
    async (path, options, expectedPath) => {
      const actual = await FilesHandling.createFileSourcePath({ path, source: REMOTE }, options)
      expect(actual).toBe(`https://files.test/${expectedPath}`)
    },
  )

  test('the Range header of a request ends one byte before `end`', async () => {
    const response = new Response('x'.repeat(100), { status: 206 })
    const fetchMock = vi.spyOn(window, 'fetch').mockResolvedValueOnce(response)
    await FilesHandling.readFile(
      { path: 'id/hash', source: REMOTE },
      getUtf8ChunkOptions({ start: 100, end: 200 }),
    )
    expect(new Headers(fetchMock.mock.lastCall?.[1]?.headers).get('Range')).toBe('bytes=100-199')
    fetchMock.mockRestore()
  })
})
