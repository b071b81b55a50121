import { createHash } from 'node:crypto'
import { findOldBlocks } from './findOldBlocks'
import type { Block } from './Work'

/** The text of each block in the published version of a book, by block id. */
export type PublishedTexts = Record<string, string>

/**
 * Returns an id for each block. A block that was published before keeps its id, even if it was corrected since then. The
 * id of a new block is a hash of the block.
 */
export function createBlockIds(blocks: Block[], publishedTexts: PublishedTexts = {}): string[] {
  const oldIds = Object.keys(publishedTexts)
  const oldBlocks = findOldBlocks(
    Object.values(publishedTexts),
    blocks.map(({ text }) => text),
  )
  const usedIds = new Set(oldIds)
  return blocks.map(({ kind, text }, index) => {
    const oldId = oldIds[oldBlocks[index] ?? -1]
    if (oldId !== undefined) return oldId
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
