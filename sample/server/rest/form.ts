import { isNotNil, isPlainObject, mapValues, pickBy } from 'es-toolkit'

/** Reads a value that has this form; any other gives nothing. */
export type Form<Value = unknown> = (value: unknown) => Value | undefined

type Fields<Forms> = { [Name in keyof Forms]?: Forms[Name] extends Form<infer Value> ? Value : never }

const text = (value: unknown): string | undefined => (typeof value === 'string' ? value : undefined)

const short = (value: unknown): string | undefined =>
  typeof value === 'string' && value.length <= 300 ? value : undefined

const number = (value: unknown): number | undefined =>
  Number.isFinite(value) ? (value as number) : undefined

const flag = (value: unknown): boolean | undefined => (typeof value === 'boolean' ? value : undefined)

/** What a request leaves behind is read by these: the fields that are known, in the form that is known. */
export const form = {
  text,

  /** A name, an address, a word of a list: nobody types longer ones. */
  short,

  number,
  flag,

  plain: (value: unknown): string | number | boolean | undefined =>
    text(value) ?? number(value) ?? flag(value),

  /** The entries of another form are left out. */
  list:
    <Value>(entry: Form<Value>): Form<Value[]> =>
    (value) =>
      Array.isArray(value) ? (value.map((one) => entry(one)).filter(isNotNil) as Value[]) : undefined,

  record:
    <Forms extends Record<string, Form>>(forms: Forms): Form<Fields<Forms>> =>
    (value) =>
      isPlainObject(value)
        ? (pickBy(
            mapValues(forms, (read, name) => read(value[name])),
            isNotNil,
          ) as Fields<Forms>)
        : undefined,

  /** A record whose names are data too. */
  map:
    <Value>(entry: Form<Value>): Form<Record<string, Value>> =>
    (value) =>
      isPlainObject(value)
        ? (pickBy(
            mapValues(value, (one) => entry(one)),
            isNotNil,
          ) as Record<string, Value>)
        : undefined,
}
