import type { Context } from '@/core/configuration/Context'

type StudyParameters = Pick<Context['parameters'], 'studyProjectConfig' | 'daysOfWeek'>

let parameters: StudyParameters

/** The parameters of study projects; `init` comes first. */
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
