/*
 * Checks that an answer which is not a list leads to an empty list, using a replaced
 * `HttpClient.get` instead of a real request.
 */
import { expect, test, vi } from 'vitest'
import { createResponseForTest } from '@/data/createResponseForTest'
import { HttpClient } from '@/data/HttpClient'
import { getCompilationCoversList } from '@/library/records/getCompilationCoversList'

test.each([[{}], [null]])('if the server answers with %j, there are no covers to choose', async (data) => {
  vi.spyOn(HttpClient, 'get').mockResolvedValue(createResponseForTest(data))
  expect(await getCompilationCoversList('/server/')).toEqual([])
})
