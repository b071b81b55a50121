/** Adds an event listener whose errors are reported. */
export type AddListener = <Input extends Event>(
  target: EventTarget,
  type: string,
  handle: (event: Input) => unknown,
  /** Removes the listener earlier than all others. */
  signal?: AbortSignal,
) => void

/** Returns a function that adds event listeners. `commonSignal` removes all of them. */
export const createListenerAdder =
  (commonSignal: AbortSignal, onError: (error: unknown) => void): AddListener =>
  <Input extends Event>(
    target: EventTarget,
    type: string,
    handle: (event: Input) => unknown,
    signal = commonSignal,
  ): void => {
    async function listener(event: Event): Promise<void> {
      try {
        await handle(event as Input)
      } catch (error) {
        onError(error)
      }
    }
    // By default, browsers do not let a listener of the document cancel "touchmove" and "wheel".
    target.addEventListener(type, (event) => void listener(event), { signal, passive: false })
  }
