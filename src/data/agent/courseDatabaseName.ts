/*
 * Prepends `course_` to the given id, or to `AgentTools.guid()` without one.
 */
import { AgentTools } from '@/data/agent/AgentTools'

export const courseDatabaseName = (courseId: string = AgentTools.guid()): string => `course_${courseId}`
