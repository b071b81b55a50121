export const AppModes = {
  READER: 'reader',
  EDITOR: 'editor',
  BLOG: 'blog',
  ADMIN: 'admin',
} as const

export type AppMode = (typeof AppModes)[keyof typeof AppModes]
