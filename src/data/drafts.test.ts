import { expect, test, vi } from 'vitest'
import { agentService } from '@/data/agent/agentService'
import { drafts } from '@/data/drafts'

test.each([
  [null, 'old'],
  ['newer', 'newer'],
])(
  'after the next sign-in, the draft "old" returns only if there is no newer one (%s)',
  async (newer, expected) => {
    vi.spyOn(agentService, 'getOwner').mockReturnValue('ann')
    const key = drafts.getKey('b1')
    localStorage.setItem(key, 'old')
    await drafts.saveForUser({ id: 'ann' })
    localStorage.clear()
    if (newer) localStorage.setItem(key, newer)
    await drafts.restore(key)
    expect(localStorage.getItem(key)).toBe(expected)
  },
)
