import { Brands, type Brand } from '@/core/constants/application/Brands'
import { PopupNames, type PopupName } from '@/core/constants/navigation/PopupNames'
import { RouteNames, type RouteName } from '@/core/constants/navigation/RouteNames'

export interface FooterEntry {
  /** The message key of the text, or the English text if there is no such message. */
  label: string
  page?: RouteName
  popup?: PopupName
  /** A URL outside the application. */
  url?: string
  /** Whether the link works only online. Offline, a click shows a message. */
  needsNetwork?: boolean
}

interface FooterContext {
  brand: Brand | ''
  isBlog: boolean
  /** Empty if the deployment has no courses. */
  coursesUrl: string
  /** Empty if the deployment has no blog. */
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

/** The blog has no links to these pages. */
const entriesMissingInBlog: FooterEntry[] = [compilations, assessment]

/** Returns the links of the footer, in two columns. */
export function listFooterLinks({ brand, isBlog, coursesUrl, blogUrl }: FooterContext): FooterEntry[][] {
  const isVorla = brand === Brands.VORLA
  // Deliberately without `needsNetwork`: a click opens the URL of the courses even offline.
  const courses = { label: 'Courses', url: coursesUrl }
  const articles = { label: 'ApplicationMenuItem.blog.label', url: blogUrl, needsNetwork: true }
  const columns: FooterEntry[][] = isVorla
    ? [
        [library, compilations, search, questions],
        [about, courses, articles, contact],
      ]
    : [
        [library, compilations, about, questions],
        [assessment, courses, articles, contact],
      ]
  const isShown = (entry: FooterEntry): boolean =>
    entry.url !== '' && !(isBlog && entriesMissingInBlog.includes(entry))
  return columns.map((entries) => entries.filter(isShown))
}
