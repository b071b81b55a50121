import type { RouteComponent, RouteLocationNormalized, RouteMeta, RouteRecordRaw } from 'vue-router'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import type { PageDataLoader } from '@/core/PageDataLoader'
import OfflineFallback from '@/layouts/errors/OfflineFallback.vue'
import { prefetchPublicationOfRoute } from '@/reader/opening/prefetchPublication'
import { loadReaderStores } from '@/start/loadReaderStores'

interface PageRoute {
  path: string
  alias?: string
  name?: string
  component: RouteComponent | (() => Promise<RouteComponent>)
  props?: (route: RouteLocationNormalized) => object
  /** `PageDataLoader.ts` explains the fields. */
  meta?: RouteMeta
  /** `false` if the URL may end with or without a slash. All other URLs must end like `path`. */
  strict?: false
}

const loadLoginPage = () => import('@/session/signIn/pages/LoginPage.vue')
const loadLandingPage = () => import('@/session/signIn/pages/LandingPage.vue')
const loadInformationPage = () => import('@/landing/InformationPage.vue')

/** Keeps the data loader after the first import. Importing it again would delay the page by a frame. */
function importOnce(importLoader: () => Promise<PageDataLoader>): () => Promise<PageDataLoader> {
  let loader: PageDataLoader | undefined
  return async () => (loader ??= await importLoader())
}

const getPageData = (route: RouteLocationNormalized): object => route.meta.pageData ?? {}

const libraryPage = {
  component: () => import('@/library/page/LibraryPage.vue'),
  // The library must not import the assessment, which is a later layer.
  props: () => ({ loadBanner: () => import('@/assessment/entry/LibraryBanner.vue') }),
  meta: { restoresScroll: true },
}

/**
 * All pages of the application. Each path must be written as `path: '/…'`, because `buildPagePattern` reads the paths
 * from the text of this file.
 */
export const pages: PageRoute[] = [
  { path: '/library/', alias: '/', name: RouteNames.MANAGE_PUBLICATION, ...libraryPage },
  {
    path: '/library_:pathMatch(\\w\\w)',
    strict: false,
    name: RouteNames.MANAGE_PUBLICATION_LANGUAGE,
    ...libraryPage,
  },
  {
    path: '/search/',
    name: RouteNames.SEARCH,
    component: () => import('@/reader/search/SearchPage.vue'),
  },
  {
    path: '/category/favorites/',
    name: RouteNames.FAVORITES,
    component: () => import('@/library/listings/FavoritesPage.vue'),
    meta: { restoresScroll: true },
  },
  {
    path: '/category/:name?/',
    name: RouteNames.CATEGORY,
    component: () => import('@/library/categoryPage/CategoryPage.vue'),
    props: getPageData,
    meta: {
      importDataLoader: async () =>
        (await import('@/library/categoryPage/loadCategoryPage')).loadCategoryPage,
      restoresScroll: true,
    },
  },
  {
    path: '/collection/:id?/',
    name: RouteNames.COLLECTION,
    component: () => import('@/library/listings/CollectionPage.vue'),
    props: getPageData,
    meta: {
      importDataLoader: async () =>
        (await import('@/library/listings/loadCollectionPage')).loadCollectionPage,
      restoresScroll: true,
    },
  },
  {
    path: '/genre/:genreSlug?/',
    name: RouteNames.GENRE_PAGE,
    component: () => import('@/library/listings/GenrePage.vue'),
    props: getPageData,
    meta: {
      importDataLoader: async () => (await import('@/library/listings/loadGenrePage')).loadGenrePage,
      restoresScroll: true,
    },
  },
  {
    path: '/author/:authorSlug/',
    name: RouteNames.AUTHOR_PAGE,
    component: () => import('@/library/listings/AuthorPage.vue'),
    props: getPageData,
    meta: {
      importDataLoader: async () => (await import('@/library/listings/loadAuthorPage')).loadAuthorPage,
      restoresScroll: true,
    },
  },
  {
    path: '/extracts/',
    name: RouteNames.MANAGE_COMPILATION,
    component: () => import('@/compilations/list/CompilationPage.vue'),
    meta: { needsReaderStores: true },
  },
  {
    path: '/savedForOffline/',
    name: RouteNames.SAVED_FOR_OFFLINE,
    component: () => import('@/library/offline/SavedForOfflinePage.vue'),
  },

  {
    path: '/about/',
    name: RouteNames.MANAGE_ABOUT,
    component: () => import('@/landing/about/AboutPage.vue'),
    props: getPageData,
    meta: {
      importDataLoader: async () => {
        const { loadAboutPage } = await import('@/landing/about/loadAboutPage')
        return (store) => loadAboutPage(store, loadReaderStores)
      },
    },
  },
  {
    path: '/faq/',
    name: RouteNames.FREQUENTLY_ASKED_QUESTIONS,
    component: () => import('@/landing/faq/FAQPage.vue'),
  },
  {
    path: '/forParents/',
    name: RouteNames.FOR_PARENTS,
    component: loadInformationPage,
    props: () => ({ text: 'ForParents' }),
  },
  {
    path: '/forStudents/',
    name: RouteNames.FOR_STUDENTS,
    component: loadInformationPage,
    props: () => ({ text: 'ForStudents' }),
  },
  {
    path: '/forTeachers/',
    name: RouteNames.FOR_TEACHERS,
    component: loadInformationPage,
    props: () => ({ text: 'ForTeachers' }),
  },
  {
    path: '/helpCenter/',
    name: RouteNames.HELP_CENTER,
    component: loadInformationPage,
    props: () => ({ text: 'HelpCenter' }),
  },

  { path: '/login/', name: RouteNames.LOGIN, component: loadLoginPage },
  // Sign-in providers return to URLs such as "#state=…". Without these routes, the last route would add a slash to them
  // before `findSignInRedirect` reads their parameters.
  { path: '/state/', name: 'state', component: loadLoginPage },
  { path: '/state:rest(.*)', name: 'state-answer', component: loadLoginPage },
  { path: '/access_token:rest(.*)', name: 'access_token', component: loadLoginPage },
  {
    path: '/onboarding/',
    name: RouteNames.ONBOARDING,
    component: () => import('@/session/aboutUser/OnboardingPage.vue'),
  },
  {
    path: '/thank_you_for_registration/',
    name: RouteNames.THANK_YOU_FOR_REGISTRATION,
    component: loadLandingPage,
  },
  { path: '/verify_email/', name: RouteNames.VERIFY_EMAIL, component: loadLandingPage },

  { path: '/offline-fallback/', name: 'offline-fallback', component: OfflineFallback },

  {
    path: '/account/',
    name: RouteNames.ACCOUNT_SETTINGS,
    component: () => import('@/account/settings/AccountSettingsPage.vue'),
  },
  {
    path: '/delete-account/',
    name: RouteNames.DELETE_ACCOUNT,
    component: () => import('@/account/deletion/DeleteAccountPage.vue'),
  },
  {
    path: '/dashboard/',
    name: RouteNames.ACTIVITY_DASHBOARD,
    component: () => import('@/dashboard/UserActivityPage.vue'),
  },
  {
    path: '/dashboard/reading-group/',
    name: RouteNames.READING_GROUP,
    component: () => import('@/dashboard/ReadingGroupPage.vue'),
  },
  {
    path: '/assessment/',
    name: RouteNames.ASSESSMENT,
    component: () => import('@/assessment/page/AssessmentPage.vue'),
  },

  {
    path: '/developlibraryset/:setId?/',
    name: RouteNames.DEVELOP_LIBRARY_SET,
    component: () => import('@/editor/composers/librarySet/CreateLibrarySetRoute.vue'),
    meta: { role: 'admin' },
  },
  {
    path: '/developstudycourse/:syllabusId?/',
    name: RouteNames.DEVELOP_STUDYCOURSE,
    component: () => import('@/editor/composers/syllabus/CreateSyllabusPage.vue'),
    meta: { role: 'editor', handlesParams: true },
  },
  {
    path: '/manageAuthors/',
    name: RouteNames.MANAGE_AUTHORS,
    component: () => import('@/editor/records/pages/ManageAuthorsPage.vue'),
    meta: { role: 'admin' },
  },
  {
    path: '/manageAuthors/:authorId/',
    name: RouteNames.MANAGE_AUTHOR,
    component: () => import('@/editor/records/pages/ManageAuthorPage.vue'),
    meta: { role: 'admin' },
  },
  {
    path: '/manageBooks/',
    name: RouteNames.MANAGE_BOOKS,
    component: () => import('@/editor/records/pages/ManageBooksSEOPage.vue'),
    meta: { role: 'admin' },
  },
  {
    path: '/manageBooks/:bookId/',
    name: RouteNames.MANAGE_BOOK,
    component: () => import('@/editor/records/pages/ManageBookPage.vue'),
    meta: { role: 'admin' },
  },
  {
    path: '/manageGenres/',
    name: RouteNames.MANAGE_GENRES,
    component: () => import('@/editor/records/pages/ManageGenresPage.vue'),
    meta: { role: 'admin' },
  },
  {
    path: '/managegenre/:genreId?/',
    name: RouteNames.MANAGE_GENRE,
    component: () => import('@/editor/records/pages/ManageGenrePage.vue'),
    meta: { role: 'admin' },
  },
  {
    path: '/google-analytics/',
    name: RouteNames.GOOGLE_ANALYTICS,
    component: () => import('@/landing/GoogleAnalyticsPage.vue'),
    meta: { role: 'admin' },
  },

  {
    path: '/:slug?/',
    name: RouteNames.PRESENT_PUBLICATION,
    component: () => import('@/reader/view/page/SlugPage.vue'),
    props: getPageData,
    meta: {
      importDataLoader: importOnce(async () => {
        const { loadReaderPage } = await import('@/reader/opening/loadReaderPage')
        return async (store, to) => loadReaderPage(await loadReaderStores(store), to)
      }),
      preload: prefetchPublicationOfRoute,
      restoresScroll: true,
      needsReaderStores: true,
    },
  },
]

export const routes: RouteRecordRaw[] = [
  ...pages,
  // Redirects URLs without a slash at the end, because users often enter them like this.
  {
    path: '/:path(.*[^/])',
    redirect: ({ path, query, hash }) => ({ path: `${path}/`, query, hash }),
  },
]
