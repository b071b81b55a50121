import { expect, test, vi } from 'vitest'
import { SearchOpenParametersBuilder } from '@/reader/search/SearchOpenParametersBuilder'

const { buildOpenParameters } = SearchOpenParametersBuilder

test('a search result opens at a third of the window height, with its words highlighted', () => {
  vi.stubGlobal('innerHeight', 800)
  const hit = { publicationId: 'b1', slug: '', bookMeta: { locator: '12.5.20' } }
  const query = { standAloneWords: [], stems: ['run'], quotes: ['old man'] }
  expect(buildOpenParameters(hit, undefined, query, false)).toEqual({
    slug: 'b1',
    paragraphId: '12.5.20',
    openOffset: -267,
    reload: false,
    highlight: { stems: [], quotes: ['old man'], selectionString: '12.5~12.20' },
    searchNavigation: true,
  })
  vi.unstubAllGlobals()
})

test('a search result without a locator opens its paragraph without a highlight', () => {
  const hit = { publicationId: 'b1', slug: 'a-book', paraId: 'para_7' }
  const parameters = buildOpenParameters(hit, undefined, null, true)
  expect(parameters).toMatchObject({ slug: 'a-book', paragraphId: 'para_7' })
  expect(parameters).not.toHaveProperty('highlight')
})
