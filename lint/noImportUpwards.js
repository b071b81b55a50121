import { posix } from 'node:path'
import { visitImports } from './visitImports.js'

/** Takes the folders of `src/` from the ground up; the first that a path begins with is its room. */
export function noImportUpwards(rooms) {
  const placeOf = (path) => rooms.findIndex((room) => path.startsWith(`${room}/`))
  return {
    meta: {
      messages: {
        upwards:
          '"{{room}}" lies below "{{higher}}" and cannot import from it: use its store keys, or an event.',
        unplaced: 'This folder has no place among the rooms yet: give it one in eslint.config.js.',
      },
    },
    create(context) {
      const file = context.filename.replaceAll('\\', '/').split('/src/').at(-1)
      const place = placeOf(file)
      if (place < 0) return { Program: (node) => context.report({ node, messageId: 'unplaced' }) }
      const check = ({ source }) => {
        const path = String(source?.value ?? '')
        const higher = placeOf(path.startsWith('.') ? posix.join(file, '..', path) : path.replace(/^@\//, ''))
        if (higher <= place) return
        context.report({
          node: source,
          messageId: 'upwards',
          data: { room: rooms[place], higher: rooms[higher] },
        })
      }
      return visitImports(check)
    },
  }
}
