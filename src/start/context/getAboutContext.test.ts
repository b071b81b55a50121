import { expect, test } from 'vitest'
import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import { DateUtils } from '@/core/utilities/DateUtils'
import { getAboutContext } from '@/start/context/getAboutContext'

test('the About context contains the version, number and date of the build', async () => {
  await DateUtils.loadLocale('de')
  const release = { version: '5.3.1', build_number: '16477', build_date: '2025-07-31 13:45' }
  expect(getAboutContext({ ...BuiltInConfiguration, ...release }, 'de')).toEqual({
    iconName: 'ico-logo-qor',
    version: '5.3.1',
    buildNumber: '16477',
    buildVersion: '5.3.1.16477',
    buildDate: 'Juli 31, 2025',
  })
})
