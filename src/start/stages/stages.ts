import type { RouteLocationNormalized, Router } from 'vue-router'
import type { Context } from '@/core/configuration/Context'
import { initParams } from '@/core/logging/Logger'
import type { AppStore, RootStore } from '@/core/store'
import { createContext } from '@/start/context/createContext'
import { openLandingLink } from '@/start/links/openLandingLink'
import { offerSignInsLater } from '@/start/signIn/offerSignInsLater'
import { connectServices } from '@/start/stages/connectServices'
import { fitDevice } from '@/start/stages/fitDevice'
import { followChanges } from '@/start/stages/followChanges'
import { followLink } from '@/start/stages/followLink'
import { loadUserData } from '@/start/stages/loadUserData'
import { openSession } from '@/start/stages/openSession'

/**
 * The start, stage by stage; each rests on those above it. `main.ts` has created the application before, and the
 * router asks for the first page meanwhile.
 */
export const stages = {
  async beforeFirstPage(store: RootStore, router: Router, opened: RouteLocationNormalized): Promise<Context> {
    const context = await createContext(store, opened.fullPath)
    await connectServices(store, router, context)
    await followLink(store, router)
    followChanges(store, router, opened)
    await openSession(store)
    initParams({ version: context.parameters.version, buildNumber: context.parameters.build_number })
    void store.dispatch('LibraryStore/initCompilationCoversList')
    await openLandingLink(store, router, String(opened.name))
    fitDevice(store, router)
    void offerSignInsLater(store, router, opened)
    void store.dispatch('LoginStore/tryShowSegmentationPopup')
    return context
  },

  /** Once the first page stands and there is a session. */
  async afterFirstPage(store: AppStore): Promise<void> {
    await loadUserData(store)
  },
}
