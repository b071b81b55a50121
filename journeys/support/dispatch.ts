import type { Page } from 'playwright-core'

/** What no control offers is asked of the application's store; the answer comes as plain data. */
export const dispatch = (page: Page, path: string, payload: object = {}): Promise<unknown> =>
  page.evaluate(
    async ([action, data]) => {
      const root = [...document.querySelectorAll('*')].find((element) => '__vue_app__' in element)
      const store = Reflect.get(root ?? {}, '__vue_app__').config.globalProperties.$store
      const answer: unknown = await store.dispatch(action, data)
      return JSON.parse(JSON.stringify(answer ?? null)) as unknown
    },
    [path, payload] as const,
  )
