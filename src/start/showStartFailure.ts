import texts from '@/i18n/messages/language.cmn.en.json'

/** Drawn without anything that may have failed to start. */
export function showStartFailure(): void {
  const title = document.createElement('h1')
  const message = document.createElement('p')
  const button = document.createElement('button')
  title.textContent = texts['PresentSystemException.title']
  message.textContent = texts['PresentSystemException.error.text']
  button.textContent = texts['PresentSystemException.continue.button.label']
  button.onclick = () => location.reload()
  const page = document.createElement('main')
  page.style.cssText =
    'max-width: 480px; margin: 20vh auto; padding: 16px; font-family: sans-serif; text-align: center'
  page.append(title, message, button)
  document.body.replaceChildren(page)
}
