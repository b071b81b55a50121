type Setters = Record<string, (value: never) => object>

type Intersection<U> = (U extends unknown ? (part: U) => void : never) extends (all: infer All) => void
  ? All
  : never
type Fields<S extends Setters> = Partial<Intersection<ReturnType<S[keyof S]>>>

export type FluentBuilder<S extends Setters, T> = {
  [Name in keyof S]: (value: Parameters<S[Name]>[0]) => FluentBuilder<S, T>
} & { build(): T }

/** A builder that collects fields: each setter says which ones its value gives, and `create` takes them all. */
export function createFluentBuilder<S extends Setters, T>(
  setters: S,
  create: (fields: Fields<S>) => T,
): FluentBuilder<S, T> {
  const fields = {}
  const builder: Record<string, unknown> = { build: () => create({ ...fields }) }
  for (const [name, read] of Object.entries(setters)) {
    builder[name] = (value: never) => {
      Object.assign(fields, read(value))
      return builder
    }
  }
  return builder as FluentBuilder<S, T>
}
