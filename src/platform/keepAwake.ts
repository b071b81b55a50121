/** Keeps the screen of a phone on while the user reads without touching it. Only works in the phone application. */
export const keepAwake = {
  on: (): void => window.phoneBridge?.keepAwake?.(true),
  off: (): void => window.phoneBridge?.keepAwake?.(false),
}
