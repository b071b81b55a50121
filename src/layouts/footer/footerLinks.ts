import { Brands, type Brand } from '@/core/constants/application/Brands'
import { PopupNames, type PopupName } from '@/core/constants/navigation/PopupNames'
import { RouteNames, type RouteName } from '@/core/constants/navigation/RouteNames'

export interface FooterEntry {
  /** The key of its text, or the text itself where the tables have none. */
  label: string
  page?: RouteName
  popup?: PopupName
  /** Outside of the application. */
  url?: string
  /** Offline it explains itself instead. */
  needsNetwork?: boolean
}

interface FooterContext {
  brand: Brand | ''
  isBlog: boolean
  /** "" where the deployment has none. */
  coursesUrl: string
  blogUrl: string
}

const library = { label: 'ApplicationMenuItem.Library.label', page: RouteNames.MANAGE_PUBLICATION }
const compilations = { label: 'ApplicationMenuItem.compilations.label', page: RouteNames.MANAGE_COMPILATION }
const about = { label: 'ManagePublications.about.label', page: RouteNames.MANAGE_ABOUT }
const search = { label: 'ApplicationMenuItem.Search.label', page: RouteNames.SEARCH }
const questions = { label: 'LibraryPage.title.faq', page: RouteNames.FREQUENTLY_ASKED_QUESTIONS }
const assessment = {
  label: 'ApplicationMenuItem.Assessments.label',
  page: RouteNames.ASSESSMENT,
  needsNetwork: true,
}
const contact = {
  label: 'ApplicationMenuItem.ContactUs.label',
  popup: PopupNames.CONTACT_US_POPUP,
  needsNetwork: true,
}

/** The two lists of links to the pages of the site. */
export function listFooterLinks({ brand, isBlog, coursesUrl, blogUrl }: FooterContext): FooterEntry[][] {
  const isVorla = brand === Brands.VORLA
  const courses = { label: 'Courses', url: coursesUrl }
  const articles = { label: 'ApplicationMenuItem.blog.label', url: blogUrl, needsNetwork: true }
  const lists: FooterEntry[][] = [
    [library, ...(isBlog ? [] : [compilations]), isVorla ? search : about, questions],
    [...(isVorla ? [about] : isBlog ? [] : [assessment]), courses, articles, contact],
  ]
  return lists.map((entries) => entries.filter(({ url }) => url !== ''))
}
