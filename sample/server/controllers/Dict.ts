import { openLearnersDictionary, type LearnersDictionary } from '../dictionary/learnersDictionary'
import { openDictionary, type Dictionary } from '../dictionary/openDictionary'
import type { Publications } from '../files/Publications'
import { allowAnyone, requireSession, type Controller } from '../rest/Controller'
import { asRecord, asText } from '../rest/fields'

const translatorLanguages = [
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

/** One for each back end. Tests run several at the same time, each with its own publications. */
const learnersDictionaries = new WeakMap<Publications, LearnersDictionary>()
function getLearnersDictionary(publications: Publications): LearnersDictionary {
  let learnersDictionary = learnersDictionaries.get(publications)
  if (!learnersDictionary) {
    learnersDictionary = openLearnersDictionary(publications, getDictionary())
    learnersDictionaries.set(publications, learnersDictionary)
  }
  return learnersDictionary
}

/** The client expects a translation in the format of a real translation service, which encodes quotes for HTML. */
const encodeQuotes = (text: string): string => text.replaceAll("'", '&#39;').replaceAll('"', '&quot;')

/** Definitions and translations of words. */
export const Dict: Controller = {
  path: 'rest/dict',
  actions: {
    'GET getTranslatorLanguages': allowAnyone(() => ({ languages: translatorLanguages })),

    'POST explore-definition': requireSession(({ data }) => {
      const language = asText(asRecord(data.translatorLanguage).language)
      // The dictionary explains only English words.
      const isEnglish = data.sentenceLanguage === 'en'
      const entry = isEnglish ? getDictionary().findWordRecords(asText(data.term))[0] : undefined
      if (!entry) return {}
      const { word: term, synonyms, meaning, translations } = entry
      // The English "translation" would only repeat the word.
      const translation = language === 'en' ? '' : (translations[language] ?? '')
      return { term, synonyms, meaning, translation }
    }),

    'GET wikiExplanation': requireSession(({ data, origin }) => {
      const article = getDictionary().findArticle(asText(data.term))
      if (!article) return []
      const wikiUrl = `${origin}/server/outside/encyclopaedia/${encodeURIComponent(article.word)}`
      return [{ extract: article.text, wikiUrl }]
    }),

    'GET translate': requireSession(({ data }) => {
      const [term = '', from = '', to = ''] = [data.term, data.sourceLang, data.targetLang].map(asText)
      const translation = getDictionary().translate(term, from, to)
      return { translations: translation ? [{ translatedText: encodeQuotes(translation) }] : [] }
    }),

    'GET info': requireSession((_request, { publications }) => getLearnersDictionary(publications).getInfo()),

    // Ignores `useDicts`, the dictionaries on the user's device. A device without any needs the definition most.
    'GET definition': requireSession(({ data }, { publications }) =>
      getLearnersDictionary(publications).findShortDefinition(asText(data.termName)),
    ),

    'GET fulldefinition': requireSession(({ data, origin }, { publications }) =>
      getLearnersDictionary(publications).findFullDefinition(asText(data.word), origin),
    ),
  },
}
