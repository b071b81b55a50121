import { isPlainObject, mergeWith } from 'es-toolkit'
import { BuiltInConfiguration, type Configuration } from '@/core/configuration/BuiltInConfiguration'
import type { Context } from '@/core/configuration/Context'
import { AppEnvironment } from '@/core/constants/application/AppEnvironment'
import { getLogger } from '@/core/logging/Logger'
import { AppConfigService } from '@/data/AppConfigService'

export type StartContext = Pick<Context, 'parameters' | 'serverUrl' | 'downloadUrl'>

const logger = getLogger('ContextService')

/** Records are merged key by key; before anything else an earlier value gives way. */
const mergeConfigurations = (sources: object[]): object =>
  sources.reduce(
    (merged, source) =>
      mergeWith(merged, source, (_, later: unknown) => (isPlainObject(later) ? undefined : later)),
    {},
  )

/** For a build that carries no configuration of its own. */
async function loadConfiguration(serverUrl: string, application: string): Promise<Configuration> {
  const sources = [
    await AppConfigService.loadSharedParameters(serverUrl, application),
    await AppConfigService.loadClientParameters(serverUrl, application),
    await AppConfigService.loadEnvParams(),
  ]
  const found = sources.filter((source) => source !== undefined)
  if (found.length < sources.length) logger.error('<<< Some options missed in configs!!! >>>')
  return mergeConfigurations(found) as Configuration
}

/** What the parameters set for one application alone takes the place of what they set for all. */
function withOwnSection(parameters: Configuration, application: string): Configuration {
  const { applicationSpecificConfigs = {}, ...shared } = parameters
  const section = Object.entries<object>(applicationSpecificConfigs).find(
    ([name]) => name === application.toLowerCase(),
  )
  return section ? ({ ...shared, ...section[1] } as Configuration) : parameters
}

export const ContextService = {
  /** Every call builds a record of its own. */
  async init(
    application: string,
    builtIn: Configuration | null = BuiltInConfiguration,
  ): Promise<StartContext> {
    const { serverUrl } = await AppConfigService.loadEnvParams()
    const configuration = builtIn ?? (await loadConfiguration(serverUrl, application))
    const parameters = withOwnSection(configuration, application)
    AppEnvironment.application = application
    AppEnvironment.applicationReaderUrl = parameters.clientReaderUrl
    AppEnvironment.applicationEditorUrl = parameters.clientEditorUrl
    return { parameters, serverUrl, downloadUrl: serverUrl }
  },
}
