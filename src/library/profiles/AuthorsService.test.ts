import { expect, test, vi } from 'vitest'
import { createResponseForTest } from '@/data/createResponseForTest'
import { RestClient } from '@/data/RestClient'
import { AuthorsService } from '@/library/profiles/AuthorsService'
import { GenresService } from '@/library/profiles/GenresService'

const request = vi.spyOn(RestClient, 'restRequest')

test('requests for authors and genres contain the actions and field names that the server expects', async () => {
  request.mockResolvedValue(createResponseForTest())
  expect(await AuthorsService.getAuthorProfileById('a')).toEqual({})
  expect(await AuthorsService.searchAuthors({ filterText: 'a' })).toEqual({ totalAuthors: 0, authors: [] })
  expect(await GenresService.searchGenres({})).toEqual({ totalGenres: 0, genres: [] })
  await GenresService.clearGenreProfile('g')
  await AuthorsService.deleteAuthorImage('a')
  expect(request.mock.calls).toEqual([
    ['get', 'Authors', 'profile', { authorId: 'a' }],
    ['get', 'Authors', 'searchWithFilters', { filterText: 'a' }],
    ['get', 'Genres', 'searchWithFilters', {}],
    ['post', 'Genres', 'clearGenre', { genreId: 'g' }],
    ['delete', 'Authors', 'deleteAuthorImage', { authorId: 'a' }],
  ])
})
