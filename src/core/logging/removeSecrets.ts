const secretParameters =
  /([?&#/]|%3F|%26|%23|%2F)(access_token|identityToken|taskConfirmationHashCode|signInCode|state|RunId)(=|%3D)(?:(?!%26|%23)[^&#\s"'])+/gi

/** Removes the values of secret URL parameters, such as tokens, from a text. */
export const removeSecrets = (text: string): string => text.replace(secretParameters, '$1$2$3')
