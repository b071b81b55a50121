type Handler<Args extends unknown[]> = (...args: Args) => void

/** Calls the handlers of an event synchronously, in the order in which they were added. */
export class EventChannel<Events extends { [Name in keyof Events]: unknown[] }> {
  private readonly handlers: { [Name in keyof Events]?: Handler<Events[Name]>[] } = {}

  on<Name extends keyof Events>(name: Name, handler: Handler<Events[Name]>): void {
    this.handlers[name] = [...(this.handlers[name] ?? []), handler]
  }

  off<Name extends keyof Events>(name: Name, handler: Handler<Events[Name]>): void {
    this.handlers[name] = this.handlers[name]?.filter((each) => each !== handler)
  }

  trigger<Name extends keyof Events>(name: Name, ...args: Events[Name]): void {
    this.handlers[name]?.forEach((handler) => handler(...args))
  }
}
