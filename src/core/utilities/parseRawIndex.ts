/** Paragraph id → the times of its words in ms, and in the same order their locators. */
export type ParsedAlignment = Record<string, [times: [start: number, end: number][], locators: string[]]>

const FRAME_SIZE = 14

/** Reads the frames of a word-alignment file, each the place and the time of one narrated word. */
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
  for (let at = 0; at < frames.byteLength; at += FRAME_SIZE) {
    // The words of a paragraph follow each other, so what they share is made once.
    if (paragraph !== frames.getInt16(at)) {
      paragraph = frames.getInt16(at)
      prefix = `${paragraph}.`
      ;[times, locators] = alignment[`para_${paragraph}`] ??= [[], []]
    }
    times.push([frames.getInt32(at + 6), frames.getInt32(at + 10)])
    locators.push(prefix + frames.getInt16(at + 2) + '.' + frames.getInt16(at + 4))
  }
  return alignment
}
