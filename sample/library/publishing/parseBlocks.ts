import type { Block, BlockKind } from './Work'

const notePattern = /^\[\^(\w+)\]:\s+(.*)$/s
const imagePattern = /^!\[(.*)\]\(([\w-]+)\)$/
const headings: [mark: string, kind: BlockKind][] = [
  ['# ', 'chapter'],
  ['## ', 'section'],
]

function parseBlock(source: string, textKind: BlockKind): Block {
  const [, altText, imageName] = imagePattern.exec(source) ?? []
  if (altText !== undefined) return { kind: 'image', text: altText, notes: [], imageName }
  for (const [mark, kind] of headings) {
    if (source.startsWith(mark)) return { kind, text: source.slice(mark.length), notes: [] }
  }
  return { kind: textKind, text: source, notes: [] }
}

/**
 * Splits a text into blocks, each with the footnotes that follow it. In the category "Verse", the blocks are verses.
 */
export function parseBlocks(text: string, category = ''): Block[] {
  const textKind = category === 'Verse' ? 'verse' : 'paragraph'
  const blocks: Block[] = []
  for (const source of text.trim().split(/\n\s*\n/)) {
    const [, label, note] = notePattern.exec(source.trim()) ?? []
    if (label !== undefined && note !== undefined) blocks.at(-1)?.notes.push({ label, text: note })
    else blocks.push(parseBlock(source.trim(), textKind))
  }
  return blocks
}
