import type { Router } from 'vue-router'
import type { Context } from '@/core/configuration/Context'

export const OpenPublicationService = {
  async init(_context: Context, _router: Router): Promise<void> {},
}
