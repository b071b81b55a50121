import { createHash } from 'node:crypto'
import type { Block } from './Work'

/** Returns an id for each block. It is a hash of the block, so it stays the same when other blocks change. */
export function createBlockIds(blocks: Block[]): string[] {
  const usedIds = new Set<string>()
  return blocks.map(({ kind, text }) => {
    // The ids are stored with notes and bookmarks. So images keep the kind that they had when these were written.
    const hashedKind = kind === 'image' ? 'picture' : kind
    for (let attempt = 0; ; attempt += 1) {
      const id = `b${createHash('sha1').update(`${hashedKind}\n${text}\n${attempt}`).digest('hex').slice(0, 9)}`
      if (usedIds.has(id)) continue
      usedIds.add(id)
      return id
    }
  })
}
