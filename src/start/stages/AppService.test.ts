import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter, type Router } from 'vue-router'
import { AssetsManager } from '@/assets/AssetsManager'
import { createStoreForTest } from '@/core/createStoreForTest'
import { firstScreen } from '@/core/firstScreen'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import { createAppStore, type RootStore } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { agentService } from '@/data/agent/agentService'
import { HttpClient } from '@/data/HttpClient'
import { MessageBufferService } from '@/data/MessageBufferService'
import { RequestService } from '@/data/RequestService'
import { RestClient } from '@/data/RestClient'
import { ShortenerService } from '@/data/ShortenerService'
import { LibraryStoreService } from '@/library/loading/LibraryStoreService'
import { GoogleAnalyticsUtils } from '@/platform/analytics/GoogleAnalyticsUtils'
import { ClientNodeContext } from '@/platform/ClientNodeContext'
import { FeatureDetectorService } from '@/platform/FeatureDetectorService'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import { OpenPublicationService } from '@/reader/opening/OpenPublicationService'
import { UserService } from '@/session/UserService'
import { createAppService } from '@/start/stages/AppService'
import { stores } from '@/start/stores'

type Service = { init: (...values: never[]) => unknown }

const services: Record<string, Service> = {
  AssetsManager,
  FeatureDetectorService,
  ShortenerService,
  agentService,
  GoogleAnalyticsUtils,
  MessageBufferService,
  UserService,
  RestClient,
  RequestService,
  UnifiedSettingService,
  OpenPublicationService,
  LibraryStoreService,
  HttpClient,
}

let store: RootStore
let router: Router
let started: string[]

function follow(name: string, service: Service): void {
  const { init } = service
  vi.spyOn(service, 'init').mockImplementation((...values) => {
    started.push(name)
    return init(...values)
  })
}

beforeEach(() => {
  started = []
  store = createAppStore(stores)
  router = createRouter({ history: createMemoryHistory(), routes: [] })
  Object.entries(services).forEach(([name, service]) => follow(name, service))
})
afterEach(() => vi.restoreAllMocks())

test.each([
  ['', false, Object.keys(services)],
  [' inside a frame', true, Object.keys(services).filter((name) => name !== 'agentService')],
])('two calls%s start the services once and in their order', async (_, isFramed, expected) => {
  ClientNodeContext.iFrameDetection = isFramed
  const appService = createAppService()
  const first = appService.init(store, router)
  expect(await appService.init(store, router)).toBeUndefined()
  expect(store.getters['ContextStore/isStoresInit']).toBe(false)
  expect(await first).toMatchObject({ mode: 'reader', systemLanguage: 'en', assetStretagy: 'offlineSource' })
  expect(started).toEqual(expected)
  expect(store.getters['ContextStore/isStoresInit']).toBe(true)
})

test('a failed start is told to its caller and not tried again', async () => {
  vi.spyOn(FeatureDetectorService, 'init').mockRejectedValue(new Error('no such device'))
  const appService = createAppService()
  await expect(appService.init(store, router)).rejects.toThrow('no such device')
  expect(await appService.init(store, router)).toBeUndefined()
  expect(started).toEqual(['AssetsManager'])
})

test.each([10, 22])('a full device is reported to the reader, by the code %i', async (code) => {
  vi.spyOn(AssetsManager, 'init').mockResolvedValue({ errors: [{ code: 1 }, { code }] })
  const texts: unknown[] = []
  store.subscribeAction({
    before: ({ type, payload }) => {
      if (type === 'ManagePopupStore/openToaster') texts.push(payload)
    },
  })
  await createAppService().init(store, router)
  expect(texts).toEqual([{ text: 'Not enough space. Please free 150+ Mb and restart app.', duration: 5000 }])
})

test('without a server a guest gets in, and no request waits for a session', async () => {
  vi.spyOn(UserService, 'skipLogin').mockResolvedValue(undefined)
  OnlineStatusMonitor.setOffline()
  store = createAppStore(stores)
  vi.spyOn(OnlineStatusMonitor, 'forceUpdateOnlineStatus').mockReturnValue()
  const dispatched: string[] = []
  store.subscribeAction({ before: ({ type }) => void dispatched.push(type) })
  await createAppService().init(store, router)
  expect(store.getters['UserStore/isGuestUser']).toBe(true)
  expect(dispatched).toContain('LibraryStore/reinitState')
  expect(await agentService.isAllowRequest('get', 'UserPublication', 'onlyOnTheServer')).toBe(false)
  OnlineStatusMonitor.setOnline()
})

test('a server that keeps silent does not keep the page back', async () => {
  const silence = new Promise<never>(() => {})
  vi.spyOn(UserService, 'skipLogin').mockReturnValue(silence)
  vi.spyOn(UserService, 'checkSessionByRunId').mockReturnValue(silence)
  vi.spyOn(PromiseUtils, 'wait').mockResolvedValue()
  await createAppService().init(store, router)
  expect(store.getters['ContextStore/isStoresInit']).toBe(true)
})

test('the rest of the start runs once, and a step that fails keeps no other from running', async () => {
  const run: string[] = []
  const fail = (step: string) => async (): Promise<never> => {
    run.push(step)
    throw new Error('no answer')
  }
  const failing = createStoreForTest({
    ContextStore: {
      getters: { isOnline: () => true, appModeGetter: () => 'reader' },
      mutations: { setServiceClientInit: (_state, isReady) => void run.push(`ready: ${isReady}`) },
    },
    UserStore: { getters: { isLoggedIn: () => true }, actions: { startActualizeUser: fail('user') } },
    RecentBookStore: { onDocuments: fail('documents') },
    WikiStore: { actions: { initTranslatorLanguages: fail('languages') } },
    LibraryStore: { actions: { getNewBookIds: fail('new'), startActualizeStores: fail('library') } },
    AssessmentStore: { actions: { startActualizeAssessmentHistory: fail('history') } },
  })
  const appService = createAppService()
  const initAgentUser = vi.spyOn(UserService, 'initAgentUser').mockResolvedValue()
  const runs = [1, 2].map(() => appService.initAppReaderAfterStart(failing))
  await expect.poll(() => initAgentUser).toHaveReturned()
  expect(run).toEqual([])
  firstScreen.resolve()
  await Promise.all(runs)
  const steps = ['languages', 'new', 'library', 'user', 'history', 'ready: true']
  expect(run.filter((step) => step !== 'documents')).toEqual(steps)
  expect(run).toContain('documents')
})
