const secretParameters =
  /([?&#/]|%3F|%26|%23|%2F)(access_token|identityToken|taskConfirmationHashCode|state|RunId)(=|%3D)(?:(?!%26|%23)[^&#\s"'])+/gi

/** Blanks what would let a reader of the log into somebody's account, in every address of the text. */
export const removeSecrets = (text: string): string => text.replace(secretParameters, '$1$2$3')
