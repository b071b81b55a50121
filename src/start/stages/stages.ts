import type { RouteLocationNormalized, Router } from 'vue-router'
import type { Context } from '@/core/configuration/Context'
import { initParams } from '@/core/logging/Logger'
import type { AppStore, RootStore } from '@/core/store'
import { createContext } from '@/start/context/createContext'
import { openLinkedPublication } from '@/start/links/openLinkedPublication'
import { offerSignInLater } from '@/start/signIn/offerSignInLater'
import { initServices } from '@/start/stages/initServices'
import { setUpPlatform } from '@/start/stages/setUpPlatform'
import { listenForChanges } from '@/start/stages/listenForChanges'
import { handleLinkParameters } from '@/start/stages/handleLinkParameters'
import { loadUserData } from '@/start/stages/loadUserData'
import { openSession } from '@/start/stages/openSession'

/**
 * The steps of the start. Each depends on those before it. `main.ts` creates the application, and the first navigation
 * of its router runs `beforeFirstPage`.
 */
export const stages = {
  async beforeFirstPage(
    store: RootStore,
    router: Router,
    initialRoute: RouteLocationNormalized,
  ): Promise<Context> {
    const context = await createContext(store, initialRoute.fullPath)
    await initServices(store, router, context)
    await handleLinkParameters(store, router)
    listenForChanges(store, router, initialRoute)
    await openSession(store)
    // From now on, log messages that are sent to the server contain the version.
    initParams({ version: context.parameters.version, buildNumber: context.parameters.build_number })
    void store.dispatch('LibraryStore/initCompilationCoversList')
    await openLinkedPublication(store, router, String(initialRoute.name))
    setUpPlatform(store, router)
    void offerSignInLater(store, router, initialRoute)
    void store.dispatch('LoginStore/tryShowSegmentationPopup')
    return context
  },

  /** Runs when the first page is open and there is a session. */
  async afterFirstPage(store: AppStore): Promise<void> {
    await loadUserData(store)
  },
}
