import { openDictionary, type Dictionary } from '../dictionary/openDictionary'
import { anybody, session, type Controller } from '../rest/Controller'
import { recordOf, textOf } from '../rest/fields'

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

/** As the outside translation service writes them. */
const encodeQuotes = (text: string): string => text.replaceAll("'", '&#39;').replaceAll('"', '&quot;')

/** What words mean. */
export const Dict: Controller = {
  path: 'rest/dict',
  actions: {
    'GET getTranslatorLanguages': anybody(() => ({ languages })),

    'POST explore-definition': session(({ data }) => {
      const language = textOf(recordOf(data.translatorLanguage).language)
      const isEnglish = data.sentenceLanguage === 'en'
      const entry = isEnglish ? getDictionary().find(textOf(data.term)) : undefined
      if (!entry) return {}
      const { word: term, synonyms, meaning, translations } = entry
      return { term, synonyms, meaning, translation: language === 'en' ? '' : (translations[language] ?? '') }
    }),

    'GET wikiExplanation': session(({ data, origin }) => {
      const article = getDictionary().findArticle(textOf(data.term))
      if (!article) return []
      const wikiUrl = `${origin}/server/outside/encyclopaedia/${encodeURIComponent(article.word)}`
      return [{ extract: article.text, wikiUrl }]
    }),

    'GET translate': session(({ data }) => {
      const [term = '', from = '', to = ''] = [data.term, data.sourceLang, data.targetLang].map(textOf)
      const found = getDictionary().translate(term, from, to)
      return { translations: found ? [{ translatedText: encodeQuotes(found) }] : [] }
    }),
  },
}
