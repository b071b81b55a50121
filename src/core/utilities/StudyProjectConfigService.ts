import type { Context } from '@/core/configuration/Context'

type StudyParameters = Pick<Context['parameters'], 'studyProjectConfig' | 'daysOfWeek'>

let parameters: StudyParameters

/** The configuration of study classes. `init` must be called before all other functions. */
export const StudyProjectConfigService = {
  init(context: { parameters: StudyParameters }): void {
    parameters = context.parameters
  },
  getStudyProjectConfig: (): StudyParameters['studyProjectConfig'] => parameters.studyProjectConfig,
  getDaysOfWeek: (): string[] => parameters.daysOfWeek,
  getMembershipStatus: (): StudyParameters['studyProjectConfig']['membershipStatus'] =>
    parameters.studyProjectConfig.membershipStatus,
  getCancelledState: (): string => parameters.studyProjectConfig.studyClassStatus.cancelled,
}
