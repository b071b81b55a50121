/** Each setter converts its value to the fields that it sets. */
type Setters = Record<string, (value: never) => object>

/** Converts a union of types, such as `A | B`, to their intersection, `A & B`. */
type Intersection<U> = (U extends unknown ? (part: U) => void : never) extends (all: infer All) => void
  ? All
  : never
type Fields<S extends Setters> = Partial<Intersection<ReturnType<S[keyof S]>>>

export type FluentBuilder<S extends Setters, T> = {
  [Name in keyof S]: (value: Parameters<S[Name]>[0]) => FluentBuilder<S, T>
} & { build(): T }

/**
 * Creates a builder for calls such as `builder.setId(1).setName('Law').build()`. `build()` calls `create` with the
 * fields that the setters have returned.
 *
 * The constructor of a material creates the same record. But it expects the field names of the stored form, which
 * differ between the types: the id of a quiz is called `_id`, for example, and its paragraph `locator`.
 */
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
