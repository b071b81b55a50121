import { expect, test } from 'vitest'
import sample from '@/core/configuration/sampleDeployment.json'
import { findDeploymentErrors } from '@/start/findDeploymentErrors'

const { serverUrl, ...withoutServer } = sample
const { vorla } = sample.editions
const { siteUrl: _, ...withoutSite } = vorla

test.each<[string, Record<string, unknown>, string[]]>([
  ['the sample', sample, []],
  [
    'one edition, categories and accounts of its own',
    {
      ...sample,
      brand: 'vorla',
      editions: { vorla: { ...vorla, socialAccounts: {} } },
      CategoriesSettings: {},
    },
    [],
  ],
  ['a key left out', withoutServer, ['"serverUrl" is missing.']],
  [
    'a key misspelt',
    { ...withoutServer, serverURl: serverUrl },
    ['"serverUrl" is missing, "serverURl" is not known.'],
  ],
  [
    'a key left out deep inside',
    { ...sample, brand: 'vorla', editions: { vorla: withoutSite } },
    ['"editions.vorla.siteUrl" is missing.'],
  ],
  [
    'another kind',
    { ...sample, isAssessmentAllowed: 'yes' },
    ['"isAssessmentAllowed" is a string, not a boolean.'],
  ],
  [
    'addresses without their end',
    {
      ...sample,
      serverUrl: 'https://books.example/server',
      brand: 'vorla',
      editions: { vorla: { ...vorla, siteUrl: 'https://books.example' } },
    },
    ['"serverUrl" must end with "/".', '"editions.vorla.siteUrl" must end with "/".'],
  ],
  ['an unknown edition', { ...sample, brand: 'other' }, ['"brand" must be one of: qor, vorla.']],
])('%s', (_name, deployment, faults) => {
  expect(findDeploymentErrors(deployment, sample)).toEqual(faults)
})
