/** By paragraph id: the times of its words in ms, and their locators in the same order. */
export type ParsedAlignment = Record<string, [times: [start: number, end: number][], locators: string[]]>

/**
 * The bytes that describe a word: paragraph number, start offset and end offset (2 each), start time and end time (4
 * each).
 */
const FRAME_SIZE = 14

/** Parses a file of word times. */
export function parseRawIndex(buffer: ArrayBuffer): ParsedAlignment {
  const rest = buffer.byteLength % FRAME_SIZE
  if (rest > 0) {
    console.warn(
      `Get invalid audio index buffer size ${buffer.byteLength} to FRAME_SIZE ${FRAME_SIZE}. Remove last frame.`,
    )
  }
  const frames = new DataView(buffer, 0, buffer.byteLength - rest)
  const alignment: ParsedAlignment = {}
  let paragraph: number | undefined
  let prefix = ''
  let [times, locators]: ParsedAlignment[string] = [[], []]
  for (let offset = 0; offset < frames.byteLength; offset += FRAME_SIZE) {
    // The words of a paragraph follow each other, so this runs only once for each paragraph.
    if (paragraph !== frames.getInt16(offset)) {
      paragraph = frames.getInt16(offset)
      prefix = `${paragraph}.`
      ;[times, locators] = alignment[`para_${paragraph}`] ??= [[], []]
    }
    times.push([frames.getInt32(offset + 6), frames.getInt32(offset + 10)])
    locators.push(prefix + frames.getInt16(offset + 2) + '.' + frames.getInt16(offset + 4))
  }
  return alignment
}
