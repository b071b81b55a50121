import { isEqual, pickBy } from 'es-toolkit'
import { PasswordPersistingModeEnum } from '@/core/constants/account/PasswordPersistingModeEnum'
import { getLogger } from '@/core/logging/Logger'
import { createQueue } from '@/core/utilities/createQueue'
import { attachments, type UploadResponse } from '@/data/attachments'
import { isRefusal } from '@/data/isRefusal'
import { requestForCurrentUser } from '@/session/requestForCurrentUser'
import { ProfilePersistingInfo } from '@/session/ProfilePersistingInfo'
import { sessionCookies } from '@/session/sessionCookies'
import { UserProfile } from '@/session/UserProfile'
import { UserService } from '@/session/UserService'
import type { EditedUser, UserActionStore } from '@/session/UserState'

interface Passwords {
  currentPassword?: string
  newPassword?: string
}

/** Undefined if everything was saved. */
type SaveOutcome = { isValidPassword: false } | { isSaved: false } | undefined

/** The text of the server's refusal if the current password is wrong. */
const WRONG_PASSWORD = 'Password confirmation failed.'

const logger = getLogger('UserStore')

const isWrongPasswordError = (error: unknown): error is { isValidPassword: false } =>
  typeof error === 'object' && error !== null && 'isValidPassword' in error

function createPersistingInfo({ currentPassword, newPassword }: Passwords): ProfilePersistingInfo {
  const { PASSWORD_SET_NEW, PASSWORD_WITHOUT_CHANGES } = PasswordPersistingModeEnum
  return new ProfilePersistingInfo()
    .setNewPassword(newPassword || undefined)
    .setPasswordConfirmation(currentPassword || undefined)
    .setPasswordPersistingMode(newPassword ? PASSWORD_SET_NEW : PASSWORD_WITHOUT_CHANGES)
    .setChangeEmail(true)
}

/** Loads the profile from the server. Returns false if the user has signed out in the meantime. */
async function refreshProfile(store: UserActionStore): Promise<boolean> {
  const { userId = '', sync: previousSync } = store.state.user
  const response = await requestForCurrentUser(store, () => UserService.getUserProfileById(userId))
  if (!response) return false
  const { userProfileInfo, userProfileStatus } = response
  if (!userProfileInfo) throw new Error('The server has sent no profile')
  const hasPassword = userProfileStatus?.hasPassword ?? false
  const { user, tempUserData } = store.state
  const current = { ...user, ...userProfileInfo, hasPassword }
  store.commit('UserStore/setUser', current)
  // The name may have been changed on another device. The form shows it, unless the user has edited the name here.
  if (tempUserData.name === user.name) {
    store.commit('UserStore/setTempUserData', { ...tempUserData, name: current.name })
  }
  // A new password also changes the credentials for the document server, so the agent needs the new ones.
  if (current.sync?.pass !== previousSync?.pass) await UserService.setAgentUser(current)
  return true
}

async function persistChanges(store: UserActionStore, fields: EditedUser): Promise<void> {
  const { currentPassword, newPassword, ...edited } = fields
  const { user } = store.state
  const changes = pickBy(edited, (value, field) => !isEqual(value, user[field]))
  if (!(await refreshProfile(store))) return
  const oldHash = store.getters['UserStore/getUserPhotoHash']
  const profile = UserProfile.create({ ...store.state.user, ...changes })
  const profilePersistingInfo = createPersistingInfo({ currentPassword, newPassword })
  const response = await requestForCurrentUser(store, () =>
    UserService.persistUserProfile({ profile, profilePersistingInfo }),
  )
  if (!response) return
  const { data } = response
  if (data?.text === WRONG_PASSWORD) return Promise.reject({ isValidPassword: false })
  if (isRefusal(data)) throw new Error(`The profile was not saved: ${data.text ?? 'refused'}`)
  store.commit('UserStore/setUser', profile)
  sessionCookies.writeUser(profile)
  if (oldHash && oldHash !== profile.photo.fileHash) {
    await store.dispatch('UserStore/deleteAttachment', { fileHash: oldHash })
  }
  // Loads the credentials for the document server, which a new password has changed.
  if (newPassword) await store.dispatch('UserStore/getUserProfile')
}

const runSavesInTurn = createQueue()

/** Resolves when no change of the profile is being saved any more. */
export const whenProfileSaved = (): Promise<void> => runSavesInTurn(() => undefined)

/** Actions of `UserStore` that load and save the user's profile and photo. */
export const profileActions = {
  /** Despite its name, returns nothing: loads the profile from the server into the store. */
  async getUserProfile(store: UserActionStore): Promise<void> {
    if (!store.getters['ContextStore/isOnline'] || store.getters['UserStore/isGuestUser']) return
    try {
      await refreshProfile(store)
    } catch (error) {
      logger.error('Get error on reading the user profile', error)
    }
  },

  /**
   * Saves the changed fields of the profile. The server replaces the whole record, so the latest one is loaded first,
   * with the changes from other devices. For the same reason, only one change is saved at a time. If there is a new
   * photo, the old one is deleted. If the current password is wrong, nothing is saved, and the promise rejects with
   * `{ isValidPassword: false }`.
   */
  persistPersonalProfile(store: UserActionStore, fields: EditedUser): Promise<void> {
    const userId = store.getters['UserStore/getUserId']
    return runSavesInTurn(async () => {
      // The user may have signed out during the previous save.
      if (store.getters['UserStore/getUserId'] === userId) await persistChanges(store, fields)
    })
  },

  /** Resets the unsaved changes of the account page. */
  async fillTempUserData(store: UserActionStore): Promise<void> {
    const { name } = store.state.user
    store.commit('UserStore/setTempUserData', { name, currentPassword: '', newPassword: '', photo: {} })
  },
  /** Saves the changes of the account page. */
  async updateUserData(store: UserActionStore, passwords: Passwords): Promise<SaveOutcome> {
    const { photo, ...edited } = store.state.tempUserData
    const changes = { ...edited, ...(passwords.newPassword && passwords), ...(photo?.fileHash && { photo }) }
    try {
      await store.dispatch('UserStore/persistPersonalProfile', changes)
    } catch (error) {
      if (isWrongPasswordError(error)) return error
      logger.error(`Get error on update user data error: ${error}`)
      void store.dispatch('ManagePopupStore/openSystemExceptionToaster')
      return { isSaved: false }
    }
    // Removes only the saved photo from the unsaved changes, because the user may have made others during the request.
    const { tempUserData } = store.state
    if (photo?.fileHash && photo.fileHash === tempUserData.photo?.fileHash) {
      store.commit('UserStore/setTempUserData', { ...tempUserData, photo: {} })
    }
    return undefined
  },

  /** Uploads an image, which the next `updateUserData` makes the user's photo. */
  async changeUserPhoto(store: UserActionStore, { blob }: { blob: Blob }): Promise<void> {
    const response = await store.dispatch('UserStore/uploadAttachment', { blob })
    if (!response?.fileHash || response.status === 'ERROR') throw new Error('The photo was not uploaded')
    store.commit('UserStore/setTempUserPhoto', response.fileHash)
  },
  /**
   * Uploads a file, then deletes the file `fileHash` that it replaces. Returns undefined if the upload has failed.
   * Photos are uploaded without `fileHash`, because the old one is needed until the profile is saved.
   */
  async uploadAttachment(
    store: UserActionStore,
    { blob, fileHash }: { blob: Blob; fileHash?: string },
  ): Promise<UploadResponse | undefined> {
    try {
      const response = await attachments.upload(blob)
      if (fileHash && response.status !== 'ERROR') {
        void store.dispatch('UserStore/deleteAttachment', { fileHash })
      }
      return response
    } catch (error) {
      logger.error(`Upload attachment failed with error: ${error}`)
      return undefined
    }
  },
  async deleteAttachment(_store: UserActionStore, { fileHash }: { fileHash: string }): Promise<void> {
    try {
      await attachments.remove(fileHash)
    } catch (error) {
      logger.error(`Delete attachment failed with error: ${error}`)
    }
  },
  /** Deletes the user's photo, and discards a new one that was uploaded but not saved yet. */
  async removeAvatar(store: UserActionStore): Promise<void> {
    const userId = store.getters['UserStore/getUserId']
    try {
      if (store.getters['UserStore/getUserPhotoHash']) {
        await store.dispatch('UserStore/persistPersonalProfile', { photo: {} })
      }
      // Another user has signed in during the request.
      if (store.getters['UserStore/getUserId'] !== userId) return
      store.commit('UserStore/setTempUserPhoto', '')
      store.commit('UserStore/setUserPhoto', '')
    } catch (error) {
      logger.error(`Get error on remove avatar error: ${error}`)
      await store.dispatch('ManagePopupStore/openSystemExceptionToaster')
    }
  },
}
