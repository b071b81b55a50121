/** Returns all parameters ("name=value") in a text, even if they are in a path. The values stay URL-encoded. */
export function parseUrlQuery(text: string): Record<string, string> {
  const pairs = text.match(/[^&^/]*=[^&]*/g) ?? []
  return Object.fromEntries(pairs.map((pair) => [pair.split('=')[0] ?? '', pair.split('=')[1] ?? '']))
}
