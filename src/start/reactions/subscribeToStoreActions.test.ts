import { expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { createStoreForTest } from '@/core/createStoreForTest'
import { firstScreen } from '@/core/firstScreen'
import { subscribeToStoreActions } from '@/start/reactions/subscribeToStoreActions'

test.each(['skipLogin', 'loginByEmail', 'performOauthLogin', 'loginByHashcode'] as const)(
  "after a sign-in with %s, the new user's library and documents are loaded",
  async (signIn) => {
    const reinitState = vi.fn(async () => null)
    const onDocuments = vi.fn()
    const store = createStoreForTest({
      LibraryStore: { actions: { reinitState } },
      RecentBookStore: { onDocuments },
      UserStore: {
        actions: { [signIn]: async () => undefined, startActualizeUser: async () => undefined },
      },
    })
    const router = createRouter({ history: createMemoryHistory(), routes: [] })
    subscribeToStoreActions(store, router, router.currentRoute.value)
    firstScreen.resolve()
    await (store.dispatch as unknown as (action: string) => Promise<unknown>)(`UserStore/${signIn}`)
    await expect.poll(() => onDocuments.mock.calls.length).toBe(1)
    expect(reinitState).toHaveBeenCalledOnce()
  },
)
