import { randomBytes } from 'node:crypto'
import type { AccountTask, SampleState } from '../state/SampleState'

const lifetime = 24 * 60 * 60 * 1000

export function createAccountTask(
  state: SampleState,
  subject: Pick<AccountTask, 'taskType' | 'userId' | 'registrationId'>,
): AccountTask {
  const code = randomBytes(24).toString('hex')
  const task: AccountTask = { ...subject, code, createdAt: Date.now(), status: 'Open' }
  state.tasks.push(task)
  return task
}

export const findAccountTask = ({ tasks }: SampleState, code: unknown): AccountTask | undefined =>
  tasks.find((task) => task.code === code)

export const isTaskExpired = ({ createdAt }: AccountTask): boolean => Date.now() > createdAt + lifetime

/** Uses up what a confirmed task allows; gives the task's user, or nothing when it allows nothing any more. */
export function consumeAccountTask(state: SampleState, code: unknown, taskType: string): string | undefined {
  const task = findAccountTask(state, code)
  if (!task || task.taskType !== taskType || task.status !== 'Confirmed' || isTaskExpired(task))
    return undefined
  task.status = 'Used'
  return task.userId
}
