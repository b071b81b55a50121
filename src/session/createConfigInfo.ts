import type { Context } from '@/core/configuration/Context'
import { ClientNodeContext } from '@/platform/ClientNodeContext'

interface Commit {
  commitID?: string
}

/** Optional fields of the configuration that describe the build. */
interface BuildInfo {
  environmentSuffix?: string
  environmentPrefix?: string
  buildID?: string
  revision?: string
  processor?: Commit
  sources?: Commit
  reader?: Commit
}

/** Describes this build of the application. Sent to the server with each sign-in. */
export function createConfigInfo(parameters: Context['parameters']) {
  const build: BuildInfo = parameters
  return {
    environmentSuffix: build.environmentSuffix ?? '',
    environmentPrefix: build.environmentPrefix ?? '',
    buildID: build.buildID ?? '',
    revision: build.revision ?? '',
    processorCommit: build.processor?.commitID ?? '',
    sourcesCommit: build.sources?.commitID ?? '',
    appCommit: build.reader?.commitID ?? '',
    isDevice: ClientNodeContext.isDevice,
  }
}
