import type { RouteRecordRaw } from 'vue-router'
import { RouteNames } from '@/core/constants/navigation/RouteNames'

const libraryPage = () => import('@/library/LibraryPage.vue')

export const routes: RouteRecordRaw[] = [
  { path: '/', alias: '/library/', name: RouteNames.MANAGE_PUBLICATION, component: libraryPage },
  { path: '/about/', name: RouteNames.MANAGE_ABOUT, component: libraryPage },
  { path: '/:slug?/', name: RouteNames.PRESENT_PUBLICATION, component: libraryPage },
  { path: '/:rest(.*)*', component: libraryPage },
]
