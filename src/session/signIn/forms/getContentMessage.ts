import type { SafeMarkup } from '@/core/SafeMarkup'
import type { ReadStore } from '@/core/store'
import { localizeMarkup } from '@/i18n/localizeMarkup'

/** Returns the markup of the sentence with which new users accept our terms. */
export const getContentMessage = ({ getters }: ReadStore): SafeMarkup =>
  localizeMarkup(
    'App.Login.message',
    {},
    {
      termsOfUse: { text: 'Terms of Use', href: getters['ContextStore/getTermOfUseLink'] },
      privacyPolicy: { text: 'Privacy Policy', href: getters['ContextStore/getPrivacyPolicyLink'] },
    },
  )
