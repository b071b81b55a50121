interface HeadInfo {
  meta: { hid: string; name?: string; property?: string; content: string }[]
  link: { hid: string; rel: 'canonical'; href: string }[]
}

/** What a page tells search engines, as the head of the document takes it. */
export const toHeadTags = ({ meta, link }: HeadInfo) => ({
  meta: meta.map(({ hid: key, name, property, content }) =>
    name ? { key, name, content } : { key, property: property ?? '', content },
  ),
  link: link.map(({ hid, ...tag }) => ({ key: hid, ...tag })),
})
