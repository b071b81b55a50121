type HistoryStepHandler = (event: PopStateEvent) => void

let handleStep: HistoryStepHandler | undefined

/** Must be called before the router is created. Otherwise the router would handle each "popstate" event first. */
export const listenForHistorySteps = (): void =>
  window.addEventListener('popstate', (event) => handleStep?.(event))

/** Sets the function that can stop a step back or forward in the history before the router handles it. */
export function setHistoryStepHandler(handler: HistoryStepHandler | undefined): void {
  handleStep = handler
}
