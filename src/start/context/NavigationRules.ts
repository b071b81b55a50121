import { Brands } from '@/core/constants/application/Brands'
import { RouteNames, type RouteName } from '@/core/constants/navigation/RouteNames'
import { getPageQuery } from '@/core/utilities/getPageQuery'

interface CurrentUser {
  isEmpty: boolean
  isGuest: boolean
  brand: string
}

/** Which pages may open, and which page opens when the URL names none, or after a sign-in. */
export interface NavigationRules {
  /** Whether the page may open without a session. */
  isAllowedPage(route: string): boolean
  getDefaultRoute(user: CurrentUser): RouteName
  afterLoginRoute: RouteName
  afterOauthRoute: RouteName
  /** Whether a visitor without a session gets a guest session. */
  isNeedAutoLogin: boolean
  /** Whether a popup should show the result of an emailed link. At present, nothing uses this rule. */
  isNeedShowConfirmState: boolean
}

const signInPages: string[] = [
  RouteNames.LOGIN,
  RouteNames.RESET_PASSWORD,
  RouteNames.CONFIRMATION,
  RouteNames.FORBIDDEN_IN_BROWSER,
  RouteNames.TASK_CONFIRMATION,
]

const isQorGuest = ({ isGuest, brand }: CurrentUser): boolean => isGuest && brand === Brands.QOR

const signInOnlyRules: NavigationRules = {
  isAllowedPage: (route) => signInPages.includes(route),
  getDefaultRoute: (user) => (isQorGuest(user) ? RouteNames.MANAGE_ABOUT : RouteNames.LOGIN),
  afterLoginRoute: RouteNames.MANAGE_PUBLICATION,
  afterOauthRoute: RouteNames.LOGIN,
  isNeedAutoLogin: false,
  isNeedShowConfirmState: true,
}

const defaultRules: NavigationRules = {
  isAllowedPage: () => true,
  getDefaultRoute: (user) =>
    user.isEmpty || isQorGuest(user) ? RouteNames.MANAGE_ABOUT : RouteNames.MANAGE_PUBLICATION,
  afterLoginRoute: RouteNames.MANAGE_PUBLICATION,
  afterOauthRoute: RouteNames.MANAGE_PUBLICATION,
  isNeedAutoLogin: true,
  isNeedShowConfirmState: true,
}

/**
 * Chooses the rules for this device and URL. The phone application opens URLs with `isDevice=true` in the phone's
 * browser, where the user can then only sign in.
 *
 * @param platform `isDevice` is true inside the phone application itself, and so false in that browser
 */
export function chooseNavigationRules(
  platform: { os: string; isDevice: boolean },
  url: string,
): NavigationRules {
  const isPhoneBrowser = ['Android', 'iOS'].includes(platform.os) && !platform.isDevice
  const isOpenedByApplication = isPhoneBrowser && getPageQuery(url).isDevice === 'true'
  return isOpenedByApplication ? signInOnlyRules : defaultRules
}
