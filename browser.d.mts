export function findBrowser(): string | undefined
export function requireBrowser(): string
export function hasWebKit(): boolean
export function ensureWebKit(): boolean
