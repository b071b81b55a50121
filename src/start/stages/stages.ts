import type { RouteLocationNormalized, Router } from 'vue-router'
import type { Context } from '@/core/configuration/Context'
import { initParams } from '@/core/logging/Logger'
import type { AppStore, RootStore } from '@/core/store'
import { createContext } from '@/start/context/createContext'
import { openLinkedPublication } from '@/start/links/openLinkedPublication'
import { offerSignInLater } from '@/start/signIn/offerSignInLater'
import { initServices } from '@/start/stages/initServices'
import { setUpDevice } from '@/start/stages/setUpDevice'
import { listenForChanges } from '@/start/stages/listenForChanges'
import { handleLink } from '@/start/stages/handleLink'
import { loadUserData } from '@/start/stages/loadUserData'
import { openSession } from '@/start/stages/openSession'

/**
 * The start, stage by stage; each rests on those above it. `main.ts` has created the application before, and the
 * router asks for the first page meanwhile.
 */
export const stages = {
  async beforeFirstPage(store: RootStore, router: Router, opened: RouteLocationNormalized): Promise<Context> {
    const context = await createContext(store, opened.fullPath)
    await initServices(store, router, context)
    await handleLink(store, router)
    listenForChanges(store, router, opened)
    await openSession(store)
    initParams({ version: context.parameters.version, buildNumber: context.parameters.build_number })
    void store.dispatch('LibraryStore/initCompilationCoversList')
    await openLinkedPublication(store, router, String(opened.name))
    setUpDevice(store, router)
    void offerSignInLater(store, router, opened)
    void store.dispatch('LoginStore/tryShowSegmentationPopup')
    return context
  },

  /** Once the first page stands and there is a session. */
  async afterFirstPage(store: AppStore): Promise<void> {
    await loadUserData(store)
  },
}
