const POLYNOMIAL = 0xedb88320

const table = Int32Array.from({ length: 256 }, (_none, index) => {
  let value = index
  for (let bit = 0; bit < 8; bit++) value = value & 1 ? (value >>> 1) ^ POLYNOMIAL : value >>> 1
  return value
})

/** Returns the CRC-32 checksum as a signed number. Uses only the lower eight bits of each character. */
export function crc32(text: string): number {
  let register = -1
  for (let index = 0; index < text.length; index++) {
    register = (register >>> 8) ^ (table[(register ^ text.charCodeAt(index)) & 0xff] ?? 0)
  }
  return ~register
}
