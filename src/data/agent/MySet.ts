/** A set whose members are told apart by their text form only. */
export class MySet<T> {
  private readonly members: Record<string, T> = Object.create(null)

  constructor(list: readonly T[] = []) {
    this.add(...list)
  }

  /** From the last to the first, so that the earliest of equal elements stays. */
  add(...elements: T[]): void {
    elements.reverse().forEach((element) => (this.members[String(element)] = element))
  }

  delete(element: T): void {
    const key = String(element)
    if (this.members[key]) delete this.members[key]
  }

  toArray(): T[] {
    return Object.values(this.members)
  }
}
