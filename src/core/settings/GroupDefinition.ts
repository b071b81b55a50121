import { isNil, isPlainObject, omitBy } from 'es-toolkit'

/** What may be said of a key, or of all keys of a group at once. */
export interface SettingAttributes {
  $defaultValue?: unknown
  $writable?: boolean
  /** Makes the first part of the storage key of the group's name. */
  $groupMapper?: (groupName: string) => string
  /** Every value passes it when the group is read. */
  $customProcessor?: (value: unknown) => unknown
}

/** Attributes of the group, whose names begin with "$", and a record for each key. */
export type GroupDefinition = Record<string, unknown>

interface KeyDefinition extends SettingAttributes {
  /** Sent to the server, so that the user's other devices get it. */
  sync?: boolean
}

const defaults: Required<SettingAttributes> = {
  $defaultValue: null,
  $writable: true,
  $groupMapper: (groupName) => groupName,
  $customProcessor: (value) => value,
}

const keyDefinition = (definition: GroupDefinition, key: string): KeyDefinition =>
  isPlainObject(definition[key]) ? definition[key] : {}

export const listSettingKeys = (definition: GroupDefinition): string[] =>
  Object.keys(definition).filter((key) => !key.startsWith('$') && isPlainObject(definition[key]))

export const isSynced = (definition: GroupDefinition, key: string): boolean =>
  keyDefinition(definition, key).sync === true

const withoutMissing = (attributes: SettingAttributes): SettingAttributes => omitBy(attributes, isNil)

/** Each attribute as the key has it, else the group, else everybody. */
export const getSettingAttributes = (definition: GroupDefinition, key = ''): Required<SettingAttributes> => ({
  ...defaults,
  ...withoutMissing(definition),
  ...withoutMissing(keyDefinition(definition, key)),
})
