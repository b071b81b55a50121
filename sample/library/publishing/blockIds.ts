import { createHash } from 'node:crypto'
import type { Block } from './Work'

/** Made from the text, so that an id stays when other blocks change. */
export function blockIds(blocks: Block[]): string[] {
  const taken = new Set<string>()
  return blocks.map(({ kind, text }) => {
    for (let attempt = 0; ; attempt += 1) {
      const id = `b${createHash('sha1').update(`${kind}\n${text}\n${attempt}`).digest('hex').slice(0, 9)}`
      if (taken.has(id)) continue
      taken.add(id)
      return id
    }
  })
}
