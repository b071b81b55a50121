import { isNil, isPlainObject, omitBy } from 'es-toolkit'

/** The attributes that a single key or a whole group can have. */
export interface SettingAttributes {
  $defaultValue?: unknown
  $writable?: boolean
  /** Returns the first part of the storage key. */
  $groupMapper?: (groupName: string) => string
  /** Converts each value when the group is read from the storage. */
  $customProcessor?: (value: unknown) => unknown
}

/** Describes a setting group. Names that begin with "$" are attributes of the group, the others are its keys. */
export type GroupDefinition = Record<string, unknown>

interface KeyDefinition extends SettingAttributes {
  /** Whether the value is synced with the user's other devices. */
  sync?: boolean
}

const defaults: Required<SettingAttributes> = {
  $defaultValue: null,
  $writable: true,
  $groupMapper: (groupName) => groupName,
  $customProcessor: (value) => value,
}

const getKeyDefinition = (definition: GroupDefinition, key: string): KeyDefinition =>
  isPlainObject(definition[key]) ? definition[key] : {}

export const listSettingKeys = (definition: GroupDefinition): string[] =>
  Object.keys(definition).filter((key) => !key.startsWith('$') && isPlainObject(definition[key]))

export const isSynced = (definition: GroupDefinition, key: string): boolean =>
  getKeyDefinition(definition, key).sync === true

const omitNil = (attributes: SettingAttributes): SettingAttributes => omitBy(attributes, isNil)

/** Returns the attributes of a key: its own, else those of the group, else the defaults. */
export const getSettingAttributes = (definition: GroupDefinition, key = ''): Required<SettingAttributes> => ({
  ...defaults,
  ...omitNil(definition),
  ...omitNil(getKeyDefinition(definition, key)),
})
