import { escapeAttribute } from '../../library/publishing/markedText'
import { renderPage } from './renderPage'

const textPages = new Map([
  [
    'terms-of-use',
    renderPage('Terms of Use', [
      'This is a sample site for trying out and testing the app. Anyone who can reach it may use it.',
      'The books, pictures and recordings were made for this site. You may use them freely, for any purpose.',
      'The person who runs this server may delete your data at any time.',
    ]),
  ],
  [
    'privacy',
    renderPage('Privacy Policy', [
      'Accounts, notes, reading progress and uploaded pictures are stored on the machine that runs this server. Your own devices keep copies.',
      'No email is sent. Emails and messages from the contact form appear in the terminal where the server was started.',
      'Nothing is shared with outside services. Deleting your account deletes everything that belongs to it.',
    ]),
  ],
])

/** Returns the terms of use or the privacy policy if the path belongs to one of them. */
export const findTextPage = (path: string): string | undefined => textPages.get(path.replaceAll('/', ''))

/** Renders the page that a short link to another site opens. The user can follow the link from there. */
export function renderLinkPage(url: string): string {
  const link = escapeAttribute(url)
  return renderPage(
    'You are leaving the library',
    ['This link leads to:'],
    `<p><a href="${link}">${link}</a></p>\n`,
  )
}

export const unknownLinkPage = renderPage('Unknown link', [
  'We don’t recognize this link. Part of it may be missing.',
])

/** Descriptions of the other sites that belong to a real deployment, by the name in their URL. */
const otherSites: Readonly<Record<string, string>> = {
  blog: 'the blog, with articles about books and reading',
  courses: 'courses that teachers build around the library’s books',
  editor: 'the application in which editors prepare books',
  markup: 'the application in which editors add markup to the text of a book',
  link: 'the service for short links',
  mails: 'the page where users choose which emails they get',
  donation: 'the page where users can donate',
  installers: 'the apps for phones and computers',
  encyclopaedia: 'an encyclopaedia article',
  reports: 'a report on how the library is used',
  chat: 'the live chat with the people who run the library',
  instagram: 'the library’s pictures',
  twitter: 'the library’s posts',
  facebook: 'the library’s page',
  telegram: 'the library’s channel for daily quotations',
  youtube: 'the library’s videos',
}

/** Renders a placeholder for another site of the deployment, such as its blog. */
export const renderSitePlaceholder = (name: string): string =>
  renderPage(name, [
    `On a real site, you would find ${Object.hasOwn(otherSites, name) ? otherSites[name] : 'another page'} here.`,
  ])
