import type { ActionStore } from '@/core/store'
import type { StoredDocument } from '@/core/StoredDocument'

export interface ActivityGoal {
  /** 0 is Sunday. */
  day: number
  /** In minutes. */
  goal?: number
}

type State = Record<string, never>

/** How much the user reads, day by day. */
export const ActivityStore = {
  state: (): State => ({}),
  getters: {
    getUserActivitySettings: (_state: State): { weekdays: ActivityGoal[] } | undefined => undefined,
    /** The days from this date on ("YYYY-MM-DD") on which something was read. */
    getUserActivity:
      (_state: State) =>
      (_date: string): { minutesRead: number }[] => [],
  },
  mutations: {},
  actions: {
    /** Without a document the server is asked. */
    async fillUserActivity(_store: ActionStore<State>, _document?: StoredDocument): Promise<void> {},
  },
}

declare module '@/core/store' {
  interface StoreModules {
    ActivityStore: typeof ActivityStore
  }
}
