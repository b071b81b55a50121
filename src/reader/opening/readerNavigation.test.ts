import type { RouteLocationNormalized } from 'vue-router'
import { afterEach, expect, test } from 'vitest'
import { consumeOpenParameters } from '@/reader/opening/readerNavigation'

const { state } = history
afterEach(() => history.replaceState(state, ''))

test.each([
  ['{"paraId":"para_7"}', { paraId: 'para_7', slug: 'fox' }],
  ['{"paraId":', { slug: 'fox' }],
  ['"para_7"', { slug: 'fox' }],
  [{ paraId: 'para_7' }, { slug: 'fox' }],
])(
  'after a reload, the book opens with the valid part of the parameters in the history: %j',
  (openParameters, request) => {
    history.replaceState({ current: '/fox/', openParameters }, '')
    const to = { fullPath: '/fox/', params: { slug: 'fox' } } as unknown as RouteLocationNormalized
    expect(consumeOpenParameters(to)).toEqual(request)
  },
)
