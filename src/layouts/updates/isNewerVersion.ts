/** Compares dotted versions number by number: 2.10 is newer than 2.9. */
export function isNewerVersion(version: string, than: string): boolean {
  const [offered, own] = [version, than].map((text) => text.split('.').map(Number))
  const length = Math.max(offered?.length ?? 0, own?.length ?? 0)
  for (let at = 0; at < length; at += 1) {
    const difference = (offered?.[at] ?? 0) - (own?.[at] ?? 0)
    if (difference !== 0) return difference > 0
  }
  return false
}
