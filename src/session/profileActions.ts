import { isEqual, pickBy } from 'es-toolkit'
import { PasswordPersistingModeEnum } from '@/core/constants/account/PasswordPersistingModeEnum'
import { getLogger } from '@/core/logging/Logger'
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

/** Nothing when all is saved. */
type SaveOutcome = { isValidPassword: false } | { isSaved: false } | undefined

const WRONG_PASSWORD = 'Password confirmation failed.'

const logger = getLogger('UserStore')

const isWrongPassword = (error: unknown): error is { isValidPassword: false } =>
  typeof error === 'object' && error !== null && 'isValidPassword' in error

function createPersistingInfo({ currentPassword, newPassword }: Passwords): ProfilePersistingInfo {
  const { PASSWORD_SET_NEW, PASSWORD_WITHOUT_CHANGES } = PasswordPersistingModeEnum
  return new ProfilePersistingInfo()
    .setNewPassword(newPassword || undefined)
    .setPasswordConfirmation(currentPassword || undefined)
    .setPasswordPersistingMode(newPassword ? PASSWORD_SET_NEW : PASSWORD_WITHOUT_CHANGES)
    .setChangeEmail(true)
}

/** Whether the user is still there. */
async function readProfile(store: UserActionStore): Promise<boolean> {
  const { user } = store.state
  const answer = await requestForCurrentUser(store, () => UserService.getUserProfileById(user.userId ?? ''))
  if (!answer) return false
  const { userProfileInfo, userProfileStatus } = answer
  if (!userProfileInfo) throw new Error('The server gives no profile')
  const hasPassword = userProfileStatus?.hasPassword ?? false
  const { user: known, tempUserData } = store.state
  const current = { ...known, ...userProfileInfo, hasPassword }
  store.commit('UserStore/setUser', current)
  // Only a name that was typed stays beside the one that another device has saved.
  if (tempUserData.name === known.name) {
    store.commit('UserStore/setTempUserData', { ...tempUserData, name: current.name })
  }
  // A new password ends the old way to the documents on the server.
  if (current.sync?.pass !== user.sync?.pass) await UserService.setAgentUser(current)
  return true
}

/** The actions of `UserStore` that read and save the user's profile and picture. */
export const profileActions = {
  async getUserProfile(store: UserActionStore): Promise<void> {
    if (!store.getters['ContextStore/isOnline'] || store.getters['UserStore/isGuestUser']) return
    try {
      await readProfile(store)
    } catch (error) {
      logger.error('Get error on reading the user profile', error)
    }
  },

  /**
   * Fails with {isValidPassword: false} when the current password is wrong; then nothing has changed. The server takes
   * the whole record, in which what another device has changed since has to stay. A picture that is replaced is deleted.
   */
  async persistPersonalProfile(store: UserActionStore, fields: EditedUser): Promise<void> {
    const { currentPassword, newPassword, ...edited } = fields
    const { user } = store.state
    const changes = pickBy(edited, (value, field) => !isEqual(value, user[field]))
    if (!(await readProfile(store))) return
    const oldHash = store.getters['UserStore/getUserPhotoHash']
    const profile = UserProfile.create({ ...store.state.user, ...changes })
    const profilePersistingInfo = createPersistingInfo({ currentPassword, newPassword })
    const saved = await requestForCurrentUser(store, () =>
      UserService.persistUserProfile({ profile, profilePersistingInfo }),
    )
    if (!saved) return
    const { data } = saved
    if (data?.text === WRONG_PASSWORD) return Promise.reject({ isValidPassword: false })
    if (isRefusal(data)) throw new Error(`The profile was not saved: ${data.text ?? 'refused'}`)
    store.commit('UserStore/setUser', profile)
    sessionCookies.writeUser(profile)
    if (oldHash && oldHash !== profile.photo.fileHash) {
      await store.dispatch('UserStore/deleteAttachment', { fileHash: oldHash })
    }
    if (newPassword) await store.dispatch('UserStore/getUserProfile')
  },

  async fillTempUserData(store: UserActionStore): Promise<void> {
    const { name } = store.state.user
    store.commit('UserStore/setTempUserData', { name, currentPassword: '', newPassword: '', photo: {} })
  },
  async updateUserData(store: UserActionStore, passwords: Passwords): Promise<SaveOutcome> {
    const { photo, ...edited } = store.state.tempUserData
    const changes = { ...edited, ...(passwords.newPassword && passwords), ...(photo?.fileHash && { photo }) }
    try {
      await store.dispatch('UserStore/persistPersonalProfile', changes)
    } catch (error) {
      if (isWrongPassword(error)) return error
      logger.error(`Get error on update user data error: ${error}`)
      void store.dispatch('ManagePopupStore/openSystemExceptionToaster')
      return { isSaved: false }
    }
    // What was typed or chosen meanwhile is still to be saved.
    const { tempUserData } = store.state
    if (photo?.fileHash && photo.fileHash === tempUserData.photo?.fileHash) {
      store.commit('UserStore/setTempUserData', { ...tempUserData, photo: {} })
    }
    return undefined
  },

  /** The picture becomes the user's with the next `updateUserData`. */
  async changeUserPhoto(store: UserActionStore, { blob }: { blob: Blob }): Promise<void> {
    const answer = await store.dispatch('UserStore/uploadAttachment', { blob })
    if (!answer?.fileHash || answer.status === 'ERROR') throw new Error('The picture was not uploaded')
    store.commit('UserStore/setTempUserPhoto', answer.fileHash)
  },
  /** Deletes the file that the new one replaces, once that is stored. */
  async uploadAttachment(
    store: UserActionStore,
    { blob, fileHash }: { blob: Blob; fileHash?: string },
  ): Promise<UploadResponse | undefined> {
    try {
      const answer = await attachments.upload(blob)
      if (fileHash && answer.status !== 'ERROR') {
        void store.dispatch('UserStore/deleteAttachment', { fileHash })
      }
      return answer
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
  async removeAvatar(store: UserActionStore): Promise<void> {
    try {
      if (store.getters['UserStore/getUserPhotoHash']) {
        await store.dispatch('UserStore/persistPersonalProfile', { photo: {} })
      }
      store.commit('UserStore/setTempUserPhoto', '')
      store.commit('UserStore/setUserPhoto', '')
    } catch (error) {
      logger.error(`Get error on remove avatar error: ${error}`)
      await store.dispatch('ManagePopupStore/openSystemExceptionToaster')
    }
  },
}
