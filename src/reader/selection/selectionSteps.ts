/** How the reader view steers the text selection and what hangs on it. Nothing can be selected yet. */
export const selectionSteps = {
  start(): void {},
  stop(): void {},
  removeSelection(): void {},
  resetSelection(): void {},
  resetSelectionAndHideMenu(_delay = 150): void {},
  removeSelectionAndOverlays(): void {},
  copy(_event: unknown): void {},
  pressSpace(_event: unknown): void {},
  /** While narration plays, a short tap on the text pauses it. */
  followTaps(_root: HTMLElement): void {},
  stopFollowingTaps(_root: HTMLElement): void {},
}
