/*
 * Prefixes a course id; without one, each call takes `AgentTools.guid()`.
 */
import { AgentTools } from '@/data/agent/AgentTools'

export const buildCourseDatabaseName = (courseId: string = AgentTools.guid()): string => `course_${courseId}`
