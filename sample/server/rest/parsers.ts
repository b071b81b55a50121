import { isNotNil, isPlainObject, mapValues, pickBy } from 'es-toolkit'

/** Returns a value from a request if it has the expected type, else undefined. */
export type Parser<Value = unknown> = (value: unknown) => Value | undefined

type ParsedFields<Parsers> = {
  [Name in keyof Parsers]?: Parsers[Name] extends Parser<infer Value> ? Value : never
}

const MAX_SHORT_TEXT_LENGTH = 300

const text = (value: unknown): string | undefined => (typeof value === 'string' ? value : undefined)

const number = (value: unknown): number | undefined =>
  Number.isFinite(value) ? (value as number) : undefined

const boolean = (value: unknown): boolean | undefined => (typeof value === 'boolean' ? value : undefined)

/**
 * Parsers for data that the server stores. They remove unknown fields and values of the wrong type, so that a request
 * cannot store anything else.
 */
export const parsers = {
  text,

  /** For names, email addresses and single words. */
  shortText: (value: unknown): string | undefined =>
    typeof value === 'string' && value.length <= MAX_SHORT_TEXT_LENGTH ? value : undefined,

  number,
  boolean,

  primitive: (value: unknown): string | number | boolean | undefined =>
    text(value) ?? number(value) ?? boolean(value),

  /** Leaves out the items that `parseItem` does not accept. */
  list:
    <Value>(parseItem: Parser<Value>): Parser<Value[]> =>
    (value) =>
      Array.isArray(value) ? (value.map((item) => parseItem(item)).filter(isNotNil) as Value[]) : undefined,

  /** An object with known fields. */
  object:
    <Parsers extends Record<string, Parser>>(fieldParsers: Parsers): Parser<ParsedFields<Parsers>> =>
    (value) =>
      isPlainObject(value)
        ? (pickBy(
            mapValues(fieldParsers, (parseField, name) => parseField(value[name])),
            isNotNil,
          ) as ParsedFields<Parsers>)
        : undefined,

  /** An object with any keys, whose values all have the same type. */
  dictionary:
    <Value>(parseValue: Parser<Value>): Parser<Record<string, Value>> =>
    (value) =>
      isPlainObject(value)
        ? (pickBy(
            mapValues(value, (entry) => parseValue(entry)),
            isNotNil,
          ) as Record<string, Value>)
        : undefined,
}
