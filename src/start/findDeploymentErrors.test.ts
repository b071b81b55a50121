import { expect, test } from 'vitest'
import sample from '@/core/configuration/sampleDeployment.json'
import { findDeploymentErrors } from '@/start/findDeploymentErrors'

const { serverUrl, ...withoutServer } = sample
const { vorla } = sample.editions
const { siteUrl: _, ...withoutSite } = vorla

test.each<[string, string[], Record<string, unknown>]>([
  ['the sample configuration', [], sample],
  [
    'a configuration with only one edition and other categories and social accounts',
    [],
    {
      ...sample,
      brand: 'vorla',
      editions: { vorla: { ...vorla, socialAccounts: {} } },
      CategoriesSettings: {},
    },
  ],
  ['a configuration without "serverUrl"', ['"serverUrl" is missing.'], withoutServer],
  [
    'a configuration with a misspelt key',
    ['"serverUrl" is missing. Did you misspell it as "serverURl"?'],
    { ...withoutServer, serverURl: serverUrl },
  ],
  [
    'a configuration with an incomplete edition',
    ['"editions.vorla.siteUrl" is missing.'],
    { ...sample, brand: 'vorla', editions: { vorla: withoutSite } },
  ],
  [
    'a configuration with a value of the wrong type',
    ['"isAssessmentAllowed" must be of type boolean, but is of type string.'],
    { ...sample, isAssessmentAllowed: 'yes' },
  ],
  [
    'a configuration with URLs that lack the slash at the end',
    ['"serverUrl" must end with "/".', '"editions.vorla.siteUrl" must end with "/".'],
    {
      ...sample,
      serverUrl: 'https://books.example/server',
      brand: 'vorla',
      editions: { vorla: { ...vorla, siteUrl: 'https://books.example' } },
    },
  ],
  [
    'a configuration without the URL of the document server',
    ['"agent.url" must not be empty.'],
    { ...sample, agent: { ...sample.agent, url: '' } },
  ],
  [
    'a configuration with an unknown edition',
    ['"brand" must be one of: qor, vorla.'],
    { ...sample, brand: 'other' },
  ],
])('validating %s returns the errors %j', (_title, errors, deployment) => {
  expect(findDeploymentErrors(deployment, sample)).toEqual(errors)
})
