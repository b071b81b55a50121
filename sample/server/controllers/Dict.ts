import { openLearnersDictionary, type LearnersDictionary } from '../dictionary/learnersDictionary'
import { openDictionary, type Dictionary } from '../dictionary/openDictionary'
import type { Publications } from '../files/Publications'
import { allowAnyone, requireSession, type Controller } from '../rest/Controller'
import { asRecord, asText } from '../rest/fields'

const languages = [
  ['en', 'English'],
  ['ar', 'Arabic'],
  ['de', 'German'],
  ['es', 'Spanish'],
  ['fa', 'Persian'],
  ['fr', 'French'],
  ['it', 'Italian'],
  ['pt', 'Portuguese'],
  ['ru', 'Russian'],
].map(([language, name]) => ({ language, name }))

let dictionary: Dictionary | undefined
const getDictionary = (): Dictionary => (dictionary ??= openDictionary())

const learners = new WeakMap<Publications, LearnersDictionary>()
function getLearners(publications: Publications): LearnersDictionary {
  const opened = learners.get(publications) ?? openLearnersDictionary(publications, getDictionary())
  learners.set(publications, opened)
  return opened
}

/** As the outside translation service writes them. */
const encodeQuotes = (text: string): string => text.replaceAll("'", '&#39;').replaceAll('"', '&quot;')

/** What words mean. */
export const Dict: Controller = {
  path: 'rest/dict',
  actions: {
    'GET getTranslatorLanguages': allowAnyone(() => ({ languages })),

    'POST explore-definition': requireSession(({ data }) => {
      const language = asText(asRecord(data.translatorLanguage).language)
      const isEnglish = data.sentenceLanguage === 'en'
      const entry = isEnglish ? getDictionary().findWords(asText(data.term))[0] : undefined
      if (!entry) return {}
      const { word: term, synonyms, meaning, translations } = entry
      return { term, synonyms, meaning, translation: language === 'en' ? '' : (translations[language] ?? '') }
    }),

    'GET wikiExplanation': requireSession(({ data, origin }) => {
      const article = getDictionary().findArticle(asText(data.term))
      if (!article) return []
      const wikiUrl = `${origin}/server/outside/encyclopaedia/${encodeURIComponent(article.word)}`
      return [{ extract: article.text, wikiUrl }]
    }),

    'GET translate': requireSession(({ data }) => {
      const [term = '', from = '', to = ''] = [data.term, data.sourceLang, data.targetLang].map(asText)
      const found = getDictionary().translate(term, from, to)
      return { translations: found ? [{ translatedText: encodeQuotes(found) }] : [] }
    }),

    'GET info': requireSession((_request, { publications }) => getLearners(publications).getInfo()),

    /** Whatever lies on the device: who has nothing there needs the answer most. */
    'GET definition': requireSession(({ data }, { publications }) =>
      getLearners(publications).findShort(asText(data.termName)),
    ),

    'GET fulldefinition': requireSession(({ data, origin }, { publications }) =>
      getLearners(publications).findFull(asText(data.word), origin),
    ),
  },
}
