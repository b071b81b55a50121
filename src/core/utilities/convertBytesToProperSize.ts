const units = ['b', 'kb', 'mb', 'gb', 'tb']

/** Formats a number of bytes in the largest suitable unit, such as "1.5 kb". */
export function convertBytesToProperSize(bytes: number): string {
  let size = bytes
  let unit = 0
  while (size >= 1024 && unit < units.length - 1) {
    size /= 1024
    unit += 1
  }
  return `${unit === 0 ? size : size.toFixed(1)} ${units[unit]}`
}
