import { distance } from 'fastest-levenshtein'

type Fields = Record<string, unknown>

/** Records whose keys each deployment chooses. */
const OPEN_RECORDS = ['CategoriesSettings', 'socialAccounts']

/** Addresses that the names of pages and requests are put behind. */
const FOLDERS = ['serverUrl', 'clientReaderUrl', 'siteUrl']

const kindOf = (value: unknown): string => (Array.isArray(value) ? 'list' : typeof value)

const isSpeltLike =
  (key: string) =>
  (other: string): boolean =>
    distance(key.toLowerCase(), other.toLowerCase()) <= 2

function compareFields(fields: Fields, sample: Fields, place: string): string[] {
  const unknownKeys = Object.keys(fields).filter((key) => !Object.hasOwn(sample, key))
  return Object.entries(sample).flatMap(([key, sampleValue]) => {
    if (Object.hasOwn(fields, key)) return compare(fields[key], sampleValue, place + key)
    const misspelt = unknownKeys.find(isSpeltLike(key))
    return `"${place}${key}" is missing${misspelt ? `, "${misspelt}" is not known` : ''}.`
  })
}

function compare(value: unknown, sample: unknown, path: string): string[] {
  if (kindOf(value) !== kindOf(sample)) return [`"${path}" is a ${kindOf(value)}, not a ${kindOf(sample)}.`]
  if (Array.isArray(value) && Array.isArray(sample)) {
    return value.flatMap((item, index) => compare(item, sample[0], `${path}.${index}`))
  }
  if (typeof value === 'string' && /[^/]$/.test(value) && FOLDERS.some((name) => path.endsWith(name))) {
    return [`"${path}" must end with "/".`]
  }
  if (typeof value !== 'object' || !value || OPEN_RECORDS.some((name) => path.endsWith(name))) return []
  return compareFields(value as Fields, sample as Fields, `${path}.`)
}

/** What a deployment's file lacks or holds in another form than the sample, a sentence each. */
export function findDeploymentErrors(deployment: Fields, sample: Fields & { editions: Fields }): string[] {
  const { brand } = deployment
  if (typeof brand !== 'string' || !Object.hasOwn(sample.editions, brand)) {
    return [`"brand" must be one of: ${Object.keys(sample.editions).join(', ')}.`]
  }
  // A deployment shows one edition.
  return compareFields(deployment, { ...sample, editions: { [brand]: sample.editions[brand] } }, '')
}
