import { expect, test } from 'vitest'
import type { AlignmentIndexFile, ContentIndexFile } from '@/assets/PublicationFiles'
import { parseRawIndex } from '@/core/utilities/parseRawIndex'
import { utf8ArrayToStr } from '@/core/utilities/utf8ArrayToStr'
import { sanitizeParagraphs } from '@/reader/publication/book/sanitizeParagraphs'
import { ContentDecorator } from '@/reader/text/ContentDecorator'
import { extractContent } from '@/reader/text/paragraphText'
import { collectWordsStableOffsets } from '@/reader/text/stableOffsets'

const sampleBooks = import.meta.glob<{ slug: string; audio: boolean }>('/sample/library/*/book.json', {
  eager: true,
  import: 'default',
})
const narrated = Object.values(sampleBooks).filter(({ audio }) => audio)

async function readFile(publicationId: string, file: string): Promise<ArrayBuffer> {
  const response = await fetch(`/server/files/${publicationId}/${file}`)
  expect(response.ok, `${publicationId}/${file}`).toBe(true)
  return response.arrayBuffer()
}

async function readPublication(publicationId: string) {
  const parse = (bytes: ArrayBuffer) => JSON.parse(utf8ArrayToStr(bytes))
  const { map } = parse(await readFile(publicationId, 'publication.json'))
  const [content, index, alignment, alignmentIndex] = await Promise.all(
    ['content.html', 'index.json', 'alignment.dat', 'offsetMap.json'].map((name) =>
      readFile(publicationId, map[name]),
    ),
  )
  return {
    content: new Uint8Array(content!),
    index: parse(index!) as ContentIndexFile,
    wordTimes: parseRawIndex(alignment!),
    narratedIds: (parse(alignmentIndex!) as AlignmentIndexFile).map(({ id }) => id),
  }
}

test.each(narrated)(
  'the word times of the sample book $slug match the words of its text',
  async ({ slug }) => {
    const { content, index, wordTimes, narratedIds } = await readPublication(slug)
    expect(narratedIds.length).toBeGreaterThan(0)
    for (const id of narratedIds) {
      const { start, offset } = index[id]!
      const storedMarkup = utf8ArrayToStr(content.slice(start, start + offset))
      document.body.innerHTML = storedMarkup
      const publishedMarkup = document.body.innerHTML
      document.body.innerHTML = sanitizeParagraphs([storedMarkup]).join()
      const paragraph = document.getElementById(id)!
      const words = collectWordsStableOffsets(extractContent(paragraph))
      expect(words.map((word) => [id.replace('para_', ''), ...word].join('.'))).toEqual(wordTimes[id]![1])
      // The program that publishes books wraps the words in the same way as `wrapWords`.
      expect(paragraph.querySelector('[data-wi]')).toBeNull()
      ContentDecorator.wrapWords(paragraph)
      expect(document.body.innerHTML).toBe(publishedMarkup)
    }
  },
)
