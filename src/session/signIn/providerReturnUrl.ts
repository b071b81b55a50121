import { LocalStorageJson } from '@/core/storage/LocalStorageJson'
import { randomCryptoString } from '@/core/utilities/identifiers'

const KEY = 'signInCode'

const addParameter = (address: string, name: string, value: string): string => {
  const route = address.includes('#') ? address : `${address}#/`
  return `${route}${route.slice(route.indexOf('#')).includes('?') ? '&' : '?'}${name}=${encodeURIComponent(value)}`
}

/** By a code of its own this device knows a provider's answer that it has asked for. */
export const providerReturnUrl = {
  addParameter,
  addCode(address: string): string {
    const code = randomCryptoString(30)
    LocalStorageJson.set(KEY, code)
    return addParameter(address, KEY, code)
  },
  /** The rest of the link, and whether the way to the provider began here. Each code serves once. */
  checkCode<Link extends Record<string, string>>({ [KEY]: code, ...link }: Link) {
    const isRequestedHere = code !== undefined && code === LocalStorageJson.get(KEY)
    if (isRequestedHere) localStorage.removeItem(KEY)
    return { link, isRequestedHere }
  },
}
