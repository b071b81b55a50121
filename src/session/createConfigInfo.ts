import type { Context } from '@/core/configuration/Context'
import { ClientNodeContext } from '@/platform/ClientNodeContext'

interface Build {
  commitID?: string
}

/** What a deployment may say of its builds. */
interface BuildFacts {
  environmentSuffix?: string
  environmentPrefix?: string
  buildID?: string
  revision?: string
  processor?: Build
  sources?: Build
  reader?: Build
}

/** Tells the server which application signs in. */
export function createConfigInfo(parameters: Context['parameters']) {
  const facts: BuildFacts = parameters
  return {
    environmentSuffix: facts.environmentSuffix ?? '',
    environmentPrefix: facts.environmentPrefix ?? '',
    buildID: facts.buildID ?? '',
    revision: facts.revision ?? '',
    processorCommit: facts.processor?.commitID ?? '',
    sourcesCommit: facts.sources?.commitID ?? '',
    appCommit: facts.reader?.commitID ?? '',
    isDevice: ClientNodeContext.isDevice,
  }
}
