/** Whether `version` is newer than `otherVersion`. Compares the numbers between the dots: 2.10 is newer than 2.9. */
export function isNewerVersion(version: string, otherVersion: string): boolean {
  const numbers = version.split('.').map(Number)
  const otherNumbers = otherVersion.split('.').map(Number)
  const length = Math.max(numbers.length, otherNumbers.length)
  for (let i = 0; i < length; i += 1) {
    const difference = (numbers[i] ?? 0) - (otherNumbers[i] ?? 0)
    if (difference !== 0) return difference > 0
  }
  return false
}
