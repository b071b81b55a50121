import 'quill/dist/quill.snow.css'
import Quill from 'quill'
import type Link from 'quill/formats/link'
import Clipboard from 'quill/modules/clipboard'
import { addMissingProtocol } from '@/controls/editor/addMissingProtocol'

/** Whatever is text. Pictures and films would get around the limit of characters. */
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

// What is stored is shown without the editor's sheet, so these formats carry their own style.
for (const name of ['align', 'direction', 'font', 'size']) {
  Quill.register(`formats/${name}`, Quill.import(`attributors/style/${name}`), true)
}
const linkFormat = Quill.import('formats/link') as typeof Link
linkFormat.sanitize = (address) => addMissingProtocol(address, linkFormat.PROTOCOL_WHITELIST)

class PlainClipboard extends Clipboard {
  /** Pasted words take the colour of the text. Only a paste tells of the formats at its place. */
  override convert(
    ...[content, formats]: Parameters<Clipboard['convert']>
  ): ReturnType<Clipboard['convert']> {
    const converted = super.convert(content, formats)
    if (formats && content.html) for (const { attributes } of converted.ops) delete attributes?.color
    return converted
  }
}
Quill.register('modules/clipboard', PlainClipboard, true)

export function createTextEditor(area: HTMLElement, label: string): Quill {
  const editor = new Quill(area, {
    theme: 'snow',
    formats: TEXT_FORMATS,
    modules: {
      toolbar: TOOLS,
      // The key leads to the next control, as everywhere.
      keyboard: { bindings: { tab: null } },
    },
  })
  editor.root.dir = 'auto'
  Object.assign(editor.root, { role: 'textbox', ariaMultiLine: 'true', ariaLabel: label })
  const toolbar = area.parentElement?.querySelector('.ql-toolbar')
  toolbar?.setAttribute('dir', 'ltr')
  // The other tools have names; these are told apart by their looks alone.
  for (const color of toolbar?.querySelectorAll<HTMLElement>('.ql-color [role=button]') ?? []) {
    color.ariaLabel = `color ${color.dataset.value ?? ''}`.trim()
  }
  return editor
}
