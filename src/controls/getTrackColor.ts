/**
 * Returns the colour for the unfilled part of a progress ring: the given hexadecimal colour with 50 % opacity, or with
 * its own opacity if it has one.
 */
export function getTrackColor(color: string): string {
  const digits = /^#([\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/i.exec(color)?.[1]
  if (!digits) throw new Error('Invalid HEX')
  const channels = digits.length < 6 ? [...digits].map((digit) => digit + digit) : (digits.match(/../g) ?? [])
  const [red, green, blue, alpha] = channels.map((channel) => parseInt(channel, 16))
  return `rgba(${red}, ${green}, ${blue}, ${alpha === undefined ? 0.5 : alpha / 255})`
}
