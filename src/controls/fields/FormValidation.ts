/**
 * Returns true for names of 1 to 100 characters. Only Latin letters without accents, spaces and hyphens are allowed.
 */
export const validateNameByPattern = (name: string): boolean => /^[a-z -]{1,100}$/i.test(name)

/** Returns true if the text is empty or consists of white space. */
export const validateOnEmptiness = (text: string): boolean => text.trim() === ''

export const validateEmailFormat = (email: string): boolean => /^[\w.-]+@[\w.-]+\.[a-z]{2,}$/i.test(email)

export const validateEmailInLowerCase = (email: string): boolean => email === email.toLowerCase()

export const isImageFile = (file: Blob): boolean => /(^|\W)image\//.test(file.type)
