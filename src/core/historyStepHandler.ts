let follow: ((event: PopStateEvent) => void) | undefined

/** Has to listen before there is a router: whoever comes later hears of a step when the router has taken it. */
export const listenForHistorySteps = (): void =>
  window.addEventListener('popstate', (event) => follow?.(event))

/** Lets one follower stop a step back or forward before the router knows of it. */
export function setHistoryStepHandler(follower: typeof follow): void {
  follow = follower
}
