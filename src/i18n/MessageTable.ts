/** Frequently asked questions by the title of their section, in the order in which they are shown. */
export type FaqSections = Record<string, { question: string; answer: string }[]>

/** A text. Only the frequently asked questions are a record, with the sections of each edition. */
export type Message = string | Record<string, FaqSections>

/** Messages by key. A key such as "Essay.label" is one name, not a path. */
export type MessageTable = Record<string, Message>
