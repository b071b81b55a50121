import { escapeAttribute, escapeText } from '../../library/publishing/markedText'

export const page = (title: string, paragraphs: string[], extra = ''): string => `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${escapeText(title)}</title>
<style>
body { max-width: 36em; margin: 3em auto; padding: 0 1em; font: 1.1em/1.6 Georgia, serif; color: #0f172a; overflow-wrap: anywhere; }
a { color: inherit; }
blockquote { margin: 2em 0; padding-inline-start: 1em; border-inline-start: 3px solid #cbd5e1; }
footer { color: #64748b; font-size: 0.85em; }
.button { display: inline-block; padding: 0.5em 1em; border-radius: 4px; background: #0f172a; color: #fff; }
</style>
</head>
<body>
<h1 dir="auto">${escapeText(title)}</h1>
${paragraphs.map((text) => `<p dir="auto">${escapeText(text)}</p>`).join('\n')}
${extra}<p><a href="/">Back to the library</a></p>
</body>
</html>
`

const textPages = new Map([
  [
    'terms-of-use',
    page('Terms of use', [
      'This is a sample deployment for trying and testing the application. Everybody who can reach it may use it.',
      'The sample works, their pictures and their recordings were made for it and may be used freely, for any purpose.',
      'What you store here can be deleted at any time by whoever runs the server.',
    ]),
  ],
  [
    'privacy',
    page('Privacy', [
      'Accounts, notes, reading progress and uploaded pictures are stored on the machine that runs this server, and nowhere else.',
      'Mail is not sent: it is printed where the server was started, with the links that it holds. Messages from the contact form are printed there too.',
      'No outside service is asked for anything. Deleting your account deletes everything that belongs to it.',
    ]),
  ],
])

/** A page of the deployment that is no part of the application. */
export const findTextPage = (address: string): string | undefined =>
  textPages.get(address.replaceAll('/', ''))

/** For a short link that leads to another server. */
export const linkPage = (address: string): string => {
  const link = escapeAttribute(address)
  return page(
    'You are leaving the library',
    ['This link leads to:'],
    `<p><a href="${link}">${link}</a></p>\n`,
  )
}

export const unknownLinkPage = page('Unknown link', [
  'The library does not know this link. It may have been cut off.',
])

const outsidePlaces: Readonly<Record<string, string>> = {
  blog: 'the blog, with articles about books and reading',
  courses: 'the courses that teachers give with the books of the library',
  editor: 'the application in which editors prepare books',
  markup: 'the workshop in which the text of a book is marked up',
  link: 'the service behind shortened links',
  mails: 'the page on which readers choose the mails that they get',
  donation: 'the page on which readers can donate',
  installers: 'the programs that install the library on a phone or a computer',
  encyclopaedia: 'the article of an encyclopaedia',
  reports: 'a report on how the library is used',
  chat: 'the live chat with the people who run the library',
  instagram: 'its pictures',
  twitter: 'its short messages',
  facebook: 'its page for friends of the library',
  telegram: 'its channel for daily quotations',
  youtube: 'its films',
}

/** Stands for every address that lies outside; says what a deployment puts there. */
export const outsidePage = (name: string): string =>
  page(name, [
    `A deployment puts here ${Object.hasOwn(outsidePlaces, name) ? outsidePlaces[name] : 'a page of its own'}.`,
  ])
