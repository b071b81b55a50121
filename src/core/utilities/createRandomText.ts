/** Signs from a strong source; each is equally likely when their number divides 256. */
export const createRandomText = (signs: string, length: number): string =>
  Array.from(crypto.getRandomValues(new Uint8Array(length)), (byte) =>
    signs.charAt(byte % signs.length),
  ).join('')
