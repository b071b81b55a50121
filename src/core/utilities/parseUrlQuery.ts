/** The parameters found anywhere in a text, a path included; values stay encoded. */
export function parseUrlQuery(text: string): Record<string, string> {
  const pairs = text.match(/[^&^/]*=[^&]*/g) ?? []
  return Object.fromEntries(pairs.map((pair) => [pair.split('=')[0] ?? '', pair.split('=')[1] ?? '']))
}
