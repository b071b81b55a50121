import { randomBytes } from 'node:crypto'
import type { AccountTask, SampleState } from '../state/SampleState'

const TASK_LIFETIME = 24 * 60 * 60 * 1000

/** Creates a task with a new code for a link in an email. */
export function createAccountTask(
  state: SampleState,
  taskFields: Pick<AccountTask, 'taskType' | 'userId' | 'registrationId'>,
): AccountTask {
  const code = randomBytes(24).toString('hex')
  const task: AccountTask = { ...taskFields, code, createdAt: Date.now(), status: 'Open' }
  state.tasks.push(task)
  return task
}

export const findAccountTask = ({ tasks }: SampleState, code: unknown): AccountTask | undefined =>
  tasks.find((task) => task.code === code)

export const isTaskExpired = ({ createdAt }: AccountTask): boolean => Date.now() > createdAt + TASK_LIFETIME

/**
 * Marks a confirmed task as used, and returns the id of its user. Returns undefined if the task is not confirmed, was
 * used before, or has expired.
 */
export function consumeAccountTask(state: SampleState, code: unknown, taskType: string): string | undefined {
  const task = findAccountTask(state, code)
  if (!task || task.taskType !== taskType || task.status !== 'Confirmed' || isTaskExpired(task)) {
    return undefined
  }
  task.status = 'Used'
  return task.userId
}
