/** A set that compares its members as text. All plain objects count as equal. */
export class MySet<T> {
  private readonly members: Record<string, T> = Object.create(null)

  constructor(list: readonly T[] = []) {
    this.add(...list)
  }

  /** Adds the last element first, so that the first of several equal elements remains. */
  add(...elements: T[]): void {
    elements.reverse().forEach((element) => (this.members[String(element)] = element))
  }

  /** Does not delete falsy elements, such as 0. */
  delete(element: T): void {
    const key = String(element)
    if (this.members[key]) delete this.members[key]
  }

  toArray(): T[] {
    return Object.values(this.members)
  }
}
