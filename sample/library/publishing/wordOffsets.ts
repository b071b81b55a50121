/** Start and end of each word, counted in UTF-16 units without white space. */
export type WordOffsets = [start: number, end: number][]

export function wordOffsets(text: string): WordOffsets {
  let end = 0
  return (text.match(/\S+/g) ?? []).map((word) => [end, (end += word.length)])
}
