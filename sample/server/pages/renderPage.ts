import { escapeText } from '../../library/publishing/markedText'

/** Renders a page with a title and paragraphs of plain text, followed by `extraMarkup`. */
export const renderPage = (title: string, paragraphs: string[], extraMarkup = ''): string => `<!doctype html>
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
${extraMarkup}<p><a href="/">Back to the library</a></p>
</body>
</html>
`
