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
let initialised: string[]

function recordInit(name: string, service: Service): void {
  const { init } = service
  vi.spyOn(service, 'init').mockImplementation((...values) => {
    initialised.push(name)
    return init(...values)
  })
}

beforeEach(() => {
  initialised = []
  store = createAppStore(stores)
  router = createRouter({ history: createMemoryHistory(), routes: [] })
  Object.entries(services).forEach(([name, service]) => recordInit(name, service))
})
afterEach(() => vi.restoreAllMocks())

test.each([
  ['in a tab', false, Object.keys(services)],
  ['in a frame, which has no agent', true, Object.keys(services).filter((name) => name !== 'agentService')],
])(
  '%s, two calls of init initialise each service only once, in the right order',
  async (_title, isFramed, expected) => {
    ClientNodeContext.iFrameDetection = isFramed
    const appService = createAppService()
    const first = appService.init(store, router)
    expect(await appService.init(store, router)).toBeUndefined()
    expect(store.getters['ContextStore/isStoresInit']).toBe(false)
    expect(await first).toMatchObject({
      mode: 'reader',
      systemLanguage: 'en',
      assetStretagy: 'offlineSource',
    })
    expect(initialised).toEqual(expected)
    expect(store.getters['ContextStore/isStoresInit']).toBe(true)
  },
)

test('if the start fails, init rejects, and later calls do not try again', async () => {
  vi.spyOn(FeatureDetectorService, 'init').mockRejectedValue(new Error('no such device'))
  const appService = createAppService()
  await expect(appService.init(store, router)).rejects.toThrow('no such device')
  expect(await appService.init(store, router)).toBeUndefined()
  expect(initialised).toEqual(['AssetsManager'])
})

test.each([10, 22])(
  'if the file system reports error %i when the application starts, a message says that the device is full',
  async (code) => {
    vi.spyOn(AssetsManager, 'init').mockResolvedValue({ errors: [{ code: 1 }, { code }] })
    const toasters: unknown[] = []
    store.subscribeAction({
      before: ({ type, payload }) => {
        if (type === 'ManagePopupStore/openToaster') toasters.push(payload)
      },
    })
    await createAppService().init(store, router)
    expect(toasters).toEqual([
      { text: 'Not enough space. Please free 150+ Mb and restart app.', duration: 5000 },
    ])
  },
)

test('offline, the start creates a guest session, and requests do not wait for the server', async () => {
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

test('the start does not wait for a server that never responds', async () => {
  const pendingResponse = new Promise<never>(() => {})
  vi.spyOn(UserService, 'skipLogin').mockReturnValue(pendingResponse)
  vi.spyOn(UserService, 'checkSessionByRunId').mockReturnValue(pendingResponse)
  vi.spyOn(PromiseUtils, 'wait').mockResolvedValue()
  await createAppService().init(store, router)
  expect(store.getters['ContextStore/isStoresInit']).toBe(true)
})

test('after the first page, each step of the start runs once, even if the steps before it fail', async () => {
  const steps: string[] = []
  const createFailingStep = (step: string) => async (): Promise<never> => {
    steps.push(step)
    throw new Error('no answer')
  }
  const failingStore = createStoreForTest({
    ContextStore: {
      getters: { isOnline: () => true, appModeGetter: () => 'reader' },
      mutations: { setServiceClientInit: (_state, isReady) => void steps.push(`ready: ${isReady}`) },
    },
    UserStore: {
      getters: { isLoggedIn: () => true },
      actions: { startActualizeUser: createFailingStep('user') },
    },
    RecentBookStore: { onDocuments: createFailingStep('documents') },
    WikiStore: { actions: { initTranslatorLanguages: createFailingStep('languages') } },
    LibraryStore: {
      actions: {
        getNewBookIds: createFailingStep('new'),
        startActualizeStores: createFailingStep('library'),
      },
    },
    AssessmentStore: { actions: { startActualizeAssessmentHistory: createFailingStep('history') } },
  })
  const appService = createAppService()
  const initAgentUser = vi.spyOn(UserService, 'initAgentUser').mockResolvedValue()
  const calls = [1, 2].map(() => appService.initAppReaderAfterStart(failingStore))
  await expect.poll(() => initAgentUser).toHaveReturned()
  expect(steps).toEqual([])
  firstScreen.resolve()
  await Promise.all(calls)
  expect(steps.filter((step) => step !== 'documents')).toEqual([
    'languages',
    'new',
    'library',
    'user',
    'history',
    'ready: true',
  ])
  expect(steps).toContain('documents')
})
