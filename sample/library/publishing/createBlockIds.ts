import { createHash } from 'node:crypto'
import type { Block } from './Work'

/** Returns an id for each block. It is a hash of the block, so it stays the same when other blocks change. */
export function createBlockIds(blocks: Block[]): string[] {
  const usedIds = new Set<string>()
  return blocks.map(({ kind, text }) => {
    // Images once had the kind "picture". Their ids must not change, because notes and bookmarks are stored with them.
    const hashedKind = kind === 'image' ? 'picture' : kind
    for (let attempt = 0; ; attempt += 1) {
      const id = `b${createHash('sha1').update(`${hashedKind}\n${text}\n${attempt}`).digest('hex').slice(0, 9)}`
      if (usedIds.has(id)) continue
      usedIds.add(id)
      return id
    }
  })
}
