/** Each setter converts its value to the fields that it sets. */
type Setters = Record<string, (value: never) => object>

type Intersection<U> = (U extends unknown ? (part: U) => void : never) extends (all: infer All) => void
  ? All
  : never
type Fields<S extends Setters> = Partial<Intersection<ReturnType<S[keyof S]>>>

export type FluentBuilder<S extends Setters, T> = {
  [Name in keyof S]: (value: Parameters<S[Name]>[0]) => FluentBuilder<S, T>
} & { build(): T }

/** Creates a builder whose `build()` passes the fields of all setters that were called to `create`. */
export function createFluentBuilder<S extends Setters, T>(
  setters: S,
  create: (fields: Fields<S>) => T,
): FluentBuilder<S, T> {
  const fields = {}
  const builder: Record<string, unknown> = { build: () => create({ ...fields }) }
  for (const [name, toFields] of Object.entries(setters)) {
    builder[name] = (value: never) => {
      Object.assign(fields, toFields(value))
      return builder
    }
  }
  return builder as FluentBuilder<S, T>
}
