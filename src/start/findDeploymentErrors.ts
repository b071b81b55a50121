import { distance } from 'fastest-levenshtein'

type Fields = Record<string, unknown>

/** Objects whose keys each deployment chooses itself. */
const OBJECTS_WITH_FREE_KEYS = ['CategoriesSettings', 'socialAccounts']

/** URLs that are used as a prefix for other URLs, so they must end with "/". */
const BASE_URLS = ['serverUrl', 'clientReaderUrl', 'siteUrl']

const getTypeName = (value: unknown): string => (Array.isArray(value) ? 'list' : typeof value)

const isSimilarKey = (key: string, other: string): boolean =>
  distance(key.toLowerCase(), other.toLowerCase()) <= 2

/** @param prefix the path of the object, such as "editions.qor.", or an empty string */
function findFieldErrors(fields: Fields, sample: Fields, prefix: string): string[] {
  const unknownKeys = Object.keys(fields).filter((key) => !Object.hasOwn(sample, key))
  return Object.entries(sample).flatMap(([key, sampleValue]) => {
    if (Object.hasOwn(fields, key)) return findValueErrors(fields[key], sampleValue, prefix + key)
    const similarKey = unknownKeys.find((unknownKey) => isSimilarKey(key, unknownKey))
    const question = similarKey ? ` Did you misspell it as "${similarKey}"?` : ''
    return `"${prefix}${key}" is missing.${question}`
  })
}

function findValueErrors(value: unknown, sample: unknown, path: string): string[] {
  if (getTypeName(value) !== getTypeName(sample)) {
    return [`"${path}" must be of type ${getTypeName(sample)}, but is of type ${getTypeName(value)}.`]
  }
  if (Array.isArray(value) && Array.isArray(sample)) {
    return value.flatMap((item, index) => findValueErrors(item, sample[0], `${path}.${index}`))
  }
  if (typeof value === 'string' && /[^/]$/.test(value) && BASE_URLS.some((name) => path.endsWith(name))) {
    return [`"${path}" must end with "/".`]
  }
  // Without it, the application would copy the documents to a second database on the device, as if that were the server.
  if (path === 'agent.url' && !value) return [`"${path}" must not be empty.`]
  const hasFreeKeys = OBJECTS_WITH_FREE_KEYS.some((name) => path.endsWith(name))
  if (typeof value !== 'object' || !value || hasFreeKeys) return []
  return findFieldErrors(value as Fields, sample as Fields, `${path}.`)
}

/** Compares the configuration of a deployment with the sample. Returns a message for each missing or wrong value. */
export function findDeploymentErrors(deployment: Fields, sample: Fields & { editions: Fields }): string[] {
  const { brand } = deployment
  if (typeof brand !== 'string' || !Object.hasOwn(sample.editions, brand)) {
    return [`"brand" must be one of: ${Object.keys(sample.editions).join(', ')}.`]
  }
  // A deployment needs only the data of its own edition.
  return findFieldErrors(deployment, { ...sample, editions: { [brand]: sample.editions[brand] } }, '')
}
