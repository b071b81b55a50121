/** Who reads for long does not touch the phone; a browser turns its screen off all the same. */
export const keepAwake = {
  on: (): void => window.phoneBridge?.keepAwake?.(true),
  off: (): void => window.phoneBridge?.keepAwake?.(false),
}
