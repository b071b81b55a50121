/**
 * Returns a text of random characters from `alphabet`, safe for secrets. All characters are equally likely only if the
 * length of the alphabet is a divisor of 256.
 */
export const createRandomText = (alphabet: string, length: number): string =>
  Array.from(crypto.getRandomValues(new Uint8Array(length)), (byte) =>
    alphabet.charAt(byte % alphabet.length),
  ).join('')
