import '@/styles/global.css'
import { h } from 'vue'
import { createVuetify, type IconAliases, type IconProps, type VuetifyOptions } from 'vuetify'
import BaseSpriteIcon from '@/controls/BaseSpriteIcon.vue'
import type { IconName } from '@/controls/icons/icons'
import { Brands, type Brand } from '@/core/constants/application/Brands'
import { getLogger } from '@/core/logging/Logger'

const PRIMARY_COLORS: Record<Brand, { light: string; dark: string }> = {
  [Brands.QOR]: { light: '#3c55ae', dark: '#4180f6' },
  [Brands.VORLA]: { light: '#0e664a', dark: '#168060' },
}

/** The aliases that Vuetify's own controls use: the keys of `IconAliases` without its index signature. */
type VuetifyAlias = keyof {
  [Alias in keyof IconAliases as string extends Alias ? never : number extends Alias ? never : Alias]: true
}

/**
 * Icons by alias, so that the icon "$close" is "ico-close". Vuetify's own controls use the first group. The second is
 * for our components.
 */
const ICON_ALIASES: Record<VuetifyAlias, IconName> & Record<string, IconName> = {
  collapse: 'ico-arrow-front',
  complete: 'ico-check',
  cancel: 'ico-clear',
  close: 'ico-close',
  delete: 'ico-close',
  clear: 'ico-close',
  success: 'ico-status-success',
  info: 'ico-info',
  warning: 'ico-exclamation',
  error: 'ico-exclamation',
  prev: 'ico-arrow-chevron',
  next: 'ico-arrow-chevron',
  checkboxOn: 'mdi-checkbox-marked',
  checkboxOff: 'mdi-checkbox-blank-outline',
  checkboxIndeterminate: 'ico-minus',
  delimiter: 'mdi-radiobox-blank',
  sortAsc: 'ico-arrow-front-long',
  sortDesc: 'ico-arrow-back',
  expand: 'ico-arrow-chevron',
  menu: 'ico-menu',
  subgroup: 'ico-arrow-chevron',
  dropdown: 'ico-arrow-chevron',
  radioOn: 'mdi-radiobox-marked',
  radioOff: 'mdi-radiobox-blank',
  edit: 'ico-edit',
  ratingEmpty: 'ico-fav',
  ratingFull: 'ico-fav-filled',
  ratingHalf: 'ico-fav-filled',
  loading: 'ico-spinner',
  first: 'ico-arrow-left-line',
  last: 'ico-arrow-right-line',
  unfold: 'ico-scrubber-move-icon-up-down',
  file: 'ico-file-document',
  plus: 'ico-plus',
  minus: 'ico-minus',
  calendar: 'ico-calendar',
  clock: 'mdi-clock-time-nine-outline',
  treeviewCollapse: 'ico-arrow-chevron',
  treeviewExpand: 'ico-arrow-right',
  eyeDropper: 'ico-edit',
  upload: 'ico-upload',
  color: 'ico-edit',
  command: 'ico-keyboard',
  ctrl: 'ico-keyboard',
  space: 'ico-keyboard',
  shift: 'ico-keyboard',
  alt: 'ico-keyboard',
  enter: 'ico-keyboard',
  arrowup: 'ico-arrow-front-long',
  arrowdown: 'ico-arrow-back',
  arrowleft: 'ico-arrow-left',
  arrowright: 'ico-arrow-right',
  backspace: 'ico-keyboard',
  search: 'ico-search',

  clockOutline: 'mdi-clock-time-nine-outline',
  searchIcon: 'ico-search',
  showPasswordIcon: 'ico-auth-password',
  hidePasswordIcon: 'ico-auth-text',
  crossIcon: 'ico-close',
  copyIcon: 'ico-file-copy-line',
  insertLinkIcon: 'ico-insert-link',
  icoEmail: 'ico-email',
  lockedIcon: 'ico-lock-locked',
  icoLocked: 'ico-lock-locked',
  addCircleIcon: 'ico-add-circle-outline',
  icoEnvelop: 'ico-app-mail',
  icoEnvelopOpen: 'ico-mail-open-line',
  icoProfile: 'ico-profile',
  icoPlus: 'ico-plus',
  icoCalendar: 'ico-calendar',
}

const renderSpriteIcon = ({ tag, icon }: IconProps) =>
  h(tag, null, { default: () => [h(BaseSpriteIcon, { iconName: icon as IconName, color: 'currentColor' })] })

const createBrandOptions = (brand: Brand): VuetifyOptions => ({
  theme: {
    defaultTheme: 'light',
    themes: {
      light: {
        colors: {
          primary: PRIMARY_COLORS[brand].light,
          secondary: '#b3b4b7',
          accent: '#9556cd',
          error: '#f22b41',
          text: '#808080',
          black: '#000000',
          white: '#ffffff',
        },
      },
      dark: { colors: { primary: PRIMARY_COLORS[brand].dark } },
    },
  },
  icons: { defaultSet: 'sprite', sets: { sprite: { component: renderSpriteIcon } }, aliases: ICON_ALIASES },
  display: { thresholds: { sm: 480, md: 768, lg: 1280, xl: 1366 } },
})

const primary = { color: 'primary' }

const COMPONENT_DEFAULTS: VuetifyOptions['defaults'] = {
  // By default, a dialog scrolls the page to the top, closes itself without `ManagePopupStore`, and stops the browser
  // from going back.
  VDialog: { scrollStrategy: 'none', persistent: true, noClickAnimation: true, closeOnBack: false },
  // By default, if the user goes back while a menu is open, Vuetify closes the menu but stays on the page. It also
  // stays there if the user enters another URL.
  VMenu: { closeOnBack: false },
  // A message is above all popups. With this option, the Escape key still closes the popup below it.
  VSnackbar: { VOverlay: { _disableGlobalStack: true } },
  VTextField: primary,
  VTextarea: primary,
  // A transparent layer over the page, so that the click that closes the list does nothing else.
  VSelect: { ...primary, VMenu: { scrim: '#0000' } },
  VAutocomplete: primary,
  VCombobox: primary,
  VCheckbox: primary,
  VRadioGroup: primary,
  VSwitch: primary,
}

/**
 * In Persian, dates use the Gregorian calendar, like the stored dates. The locale must end with the country, where
 * Vuetify looks for it to find the first day of the week.
 */
const DATE_OPTIONS: VuetifyOptions['date'] = { locale: { fa: 'fa-IR-u-ca-gregory-x-ir' } }

/** Sets up Vuetify. If the edition is unknown, Vuetify keeps its own icons and colours. */
export function createVuetifyPlugin(brand: string | undefined) {
  const hasEdition = brand === Brands.QOR || brand === Brands.VORLA
  if (!hasEdition) getLogger('ThemeSetup').fatal('"brand" not specified in the env config')
  return createVuetify({
    defaults: COMPONENT_DEFAULTS,
    date: DATE_OPTIONS,
    ...(hasEdition && createBrandOptions(brand)),
  })
}
