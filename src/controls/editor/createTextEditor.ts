import 'quill/dist/quill.snow.css'
import Quill from 'quill'
import type Link from 'quill/formats/link'
import Clipboard from 'quill/modules/clipboard'
import { addMissingProtocol } from '@/controls/editor/addMissingProtocol'

/** All formats except images and videos: the maximum length of a text would not limit their size. */
const TEXT_FORMATS = [
  ...['bold', 'italic', 'underline', 'strike', 'script', 'code', 'color', 'font', 'size', 'link'],
  ...['header', 'blockquote', 'code-block', 'list', 'indent', 'align', 'direction'],
]

const TOOLS = [
  ['bold', 'italic', 'underline'],
  [{ color: [] }],
  [{ list: 'ordered' }, { list: 'bullet' }],
  ['link'],
]

// Saved texts are shown without Quill's stylesheet, so these formats must be inline styles, not classes.
for (const name of ['align', 'direction', 'font', 'size']) {
  Quill.register(`formats/${name}`, Quill.import(`attributors/style/${name}`), true)
}
const linkFormat = Quill.import('formats/link') as typeof Link
linkFormat.sanitize = (url) => addMissingProtocol(url, linkFormat.PROTOCOL_WHITELIST)

class ColorlessClipboard extends Clipboard {
  /** Removes colours from pasted text. Quill passes `formats` only when pasting, not when a saved text is loaded. */
  override convert(
    ...[content, formats]: Parameters<Clipboard['convert']>
  ): ReturnType<Clipboard['convert']> {
    const converted = super.convert(content, formats)
    if (formats && content.html) for (const { attributes } of converted.ops) delete attributes?.color
    return converted
  }
}
Quill.register('modules/clipboard', ColorlessClipboard, true)

/** Creates a Quill editor in `area`. `label` is for screen readers. */
export function createTextEditor(area: HTMLElement, label: string): Quill {
  const editor = new Quill(area, {
    theme: 'snow',
    formats: TEXT_FORMATS,
    modules: {
      toolbar: TOOLS,
      // Tab moves the focus to the next control, as in the rest of the application.
      keyboard: { bindings: { tab: null } },
    },
  })
  editor.root.dir = 'auto'
  Object.assign(editor.root, { role: 'textbox', ariaMultiLine: 'true', ariaLabel: label })
  const toolbar = area.parentElement?.querySelector('.ql-toolbar')
  toolbar?.setAttribute('dir', 'ltr')
  // Quill labels its other buttons, but not the colours.
  for (const color of toolbar?.querySelectorAll<HTMLElement>('.ql-color [role=button]') ?? []) {
    color.ariaLabel = `color ${color.dataset.value ?? ''}`.trim()
  }
  return editor
}
