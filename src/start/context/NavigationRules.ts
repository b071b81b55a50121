import { Brands } from '@/core/constants/application/Brands'
import { RouteNames, type RouteName } from '@/core/constants/navigation/RouteNames'
import { getPageQuery } from '@/core/utilities/getPageQuery'

interface CurrentUser {
  isEmpty: boolean
  isGuest: boolean
  brand: string
}

/** Where the application opens, and which pages it lets through. */
export interface NavigationRules {
  isAllowedPage(route: string): boolean
  getDefaultRoute(user: CurrentUser): RouteName
  afterLoginRoute: RouteName
  afterOauthRoute: RouteName
  isNeedAutoLogin: boolean
  isNeedShowConfirmState: boolean
}

const signInPages: string[] = [
  RouteNames.LOGIN,
  RouteNames.RESET_PASSWORD,
  RouteNames.CONFIRMATION,
  RouteNames.FORBIDDEN_IN_BROWSER,
  RouteNames.TASK_CONFIRMATION,
]

const isFirstEditionGuest = ({ isGuest, brand }: CurrentUser): boolean => isGuest && brand === Brands.QOR

const loginPage: NavigationRules = {
  isAllowedPage: (route) => signInPages.includes(route),
  getDefaultRoute: (user) => (isFirstEditionGuest(user) ? RouteNames.MANAGE_ABOUT : RouteNames.LOGIN),
  afterLoginRoute: RouteNames.MANAGE_PUBLICATION,
  afterOauthRoute: RouteNames.LOGIN,
  isNeedAutoLogin: false,
  isNeedShowConfirmState: true,
}

const libraryPage: NavigationRules = {
  isAllowedPage: () => true,
  getDefaultRoute: (user) =>
    user.isEmpty || isFirstEditionGuest(user) ? RouteNames.MANAGE_ABOUT : RouteNames.MANAGE_PUBLICATION,
  afterLoginRoute: RouteNames.MANAGE_PUBLICATION,
  afterOauthRoute: RouteNames.MANAGE_PUBLICATION,
  isNeedAutoLogin: true,
  isNeedShowConfirmState: true,
}

/** With `isDevice` in its address, a phone's browser only serves the sign-in of the phone application. */
export function chooseNavigationRules(
  { os, isDevice }: { os: string; isDevice: boolean },
  address: string,
): NavigationRules {
  const isPhoneBrowser = ['Android', 'iOS'].includes(os) && !isDevice
  return isPhoneBrowser && getPageQuery(address).isDevice === 'true' ? loginPage : libraryPage
}
