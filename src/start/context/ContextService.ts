import { isPlainObject, mergeWith } from 'es-toolkit'
import { BuiltInConfiguration, type Configuration } from '@/core/configuration/BuiltInConfiguration'
import type { Context } from '@/core/configuration/Context'
import { AppEnvironment } from '@/core/constants/application/AppEnvironment'
import { getLogger } from '@/core/logging/Logger'
import { AppConfigService } from '@/data/AppConfigService'

type StartContext = Pick<Context, 'parameters' | 'serverUrl' | 'downloadUrl'>

const logger = getLogger('ContextService')

/** Merges objects key by key. All other values, including lists, are replaced by those of later sources. */
const mergeConfigurations = (sources: object[]): object =>
  sources.reduce(
    (merged, source) =>
      mergeWith(merged, source, (_, later: unknown) => (isPlainObject(later) ? undefined : later)),
    {},
  )

/** Loads the configuration from the server, for a build that does not contain one. */
async function loadConfiguration(serverUrl: string, application: string): Promise<Configuration> {
  const sources = [
    await AppConfigService.loadSharedParameters(serverUrl, application),
    await AppConfigService.loadClientParameters(serverUrl, application),
    await AppConfigService.loadEnvParams(),
  ]
  const loadedSources = sources.filter((source) => source !== undefined)
  if (loadedSources.length < sources.length) logger.error('<<< Some options missed in configs!!! >>>')
  return mergeConfigurations(loadedSources) as Configuration
}

/** Returns the parameters for one application: its own replace the shared ones. */
function mergeApplicationParameters(parameters: Configuration, application: string): Configuration {
  const { applicationSpecificConfigs = {}, ...shared } = parameters
  const sections: Record<string, object> = applicationSpecificConfigs
  const section = sections[application.toLowerCase()]
  return section ? ({ ...shared, ...section } as Configuration) : parameters
}

/** Provides the configuration and sets `AppEnvironment`. At present, every build contains a configuration. */
export const ContextService = {
  async init(
    application: string,
    builtIn: Configuration | null = BuiltInConfiguration,
  ): Promise<StartContext> {
    const { serverUrl } = await AppConfigService.loadEnvParams()
    const configuration = builtIn ?? (await loadConfiguration(serverUrl, application))
    const parameters = mergeApplicationParameters(configuration, application)
    AppEnvironment.application = application
    AppEnvironment.applicationReaderUrl = parameters.clientReaderUrl
    AppEnvironment.applicationEditorUrl = parameters.clientEditorUrl
    return { parameters, serverUrl, downloadUrl: serverUrl }
  },
}
