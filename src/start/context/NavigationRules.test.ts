import { expect, test } from 'vitest'
import { Brands } from '@/core/constants/application/Brands'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { chooseNavigationRules } from '@/start/context/NavigationRules'

const phoneBrowser = { os: 'Android', isDevice: false }
const listAllowedPages = (platform: { os: string; isDevice: boolean }, url: string): string[] =>
  Object.values(RouteNames).filter(chooseNavigationRules(platform, url).isAllowedPage)

test.each([
  'https://a.example/?isDevice=true',
  'https://a.example/?x=1&isDevice=true#/login/',
  'https://a.example/#/login/?isDevice=true',
])("in a phone's browser, only the pages for signing in can open if the URL is %s", (url) => {
  expect(listAllowedPages(phoneBrowser, url).sort()).toEqual([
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
])('on the platform %o, all pages can open if the URL is %s', (platform, url) => {
  expect(listAllowedPages(platform, url)).toHaveLength(Object.keys(RouteNames).length)
})

test.each([
  ['', { isEmpty: true, isGuest: false, brand: Brands.VORLA }, 'about'],
  ['', { isEmpty: false, isGuest: true, brand: Brands.QOR }, 'about'],
  ['', { isEmpty: false, isGuest: true, brand: Brands.VORLA }, 'library'],
  ['?isDevice=true', { isEmpty: false, isGuest: true, brand: Brands.QOR }, 'about'],
  ['?isDevice=true', { isEmpty: true, isGuest: false, brand: Brands.QOR }, 'login'],
])('with the query "%s", the default route of the user %o is "%s"', (query, user, route) => {
  expect(chooseNavigationRules(phoneBrowser, `https://a.example/${query}`).getDefaultRoute(user)).toBe(route)
})
