import { expect, test } from 'vitest'
import { Brands } from '@/core/constants/application/Brands'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { chooseNavigationRules } from '@/start/context/NavigationRules'

const phoneBrowser = { os: 'Android', isDevice: false }
const allowed = (platform: { os: string; isDevice: boolean }, address: string): string[] =>
  Object.values(RouteNames).filter(chooseNavigationRules(platform, address).isAllowedPage)

test.each([
  'https://a.example/?isDevice=true',
  'https://a.example/?x=1&isDevice=true#/login/',
  'https://a.example/#/login/?isDevice=true',
])("%s in a phone's browser lets through the sign-in pages only", (address) => {
  expect(allowed(phoneBrowser, address).sort()).toEqual([
    'confirmation',
    'forbiddenInBrowser',
    'login',
    'resetPassword',
    'taskConfirmation',
  ])
})

test.each([
  [phoneBrowser, 'https://a.example/?isDevice=false'],
  [{ os: 'Android', isDevice: true }, 'https://a.example/?isDevice=true'],
  [{ os: 'Linux', isDevice: false }, 'https://a.example/?isDevice=true'],
])('%o at %s lets every page through', (platform, address) => {
  expect(allowed(platform, address)).toHaveLength(Object.keys(RouteNames).length)
})

test.each([
  ['', { isEmpty: true, isGuest: false, brand: Brands.VORLA }, 'about'],
  ['', { isEmpty: false, isGuest: true, brand: Brands.QOR }, 'about'],
  ['', { isEmpty: false, isGuest: true, brand: Brands.VORLA }, 'library'],
  ['?isDevice=true', { isEmpty: false, isGuest: true, brand: Brands.QOR }, 'about'],
  ['?isDevice=true', { isEmpty: true, isGuest: false, brand: Brands.QOR }, 'login'],
])('at "%s" the user %o starts on the page "%s"', (query, user, route) => {
  expect(chooseNavigationRules(phoneBrowser, `https://a.example/${query}`).getDefaultRoute(user)).toBe(route)
})
