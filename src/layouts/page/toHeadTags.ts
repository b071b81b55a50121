interface HeadInfo {
  /** `hid` identifies a tag, so that a page can replace it. */
  meta: { hid: string; name?: string; property?: string; content: string }[]
  link: { hid: string; rel: 'canonical'; href: string }[]
}

/** Converts the information for search engines to the tags that `usePageHead` expects. */
export const toHeadTags = ({ meta, link }: HeadInfo) => ({
  meta: meta.map(({ hid: key, name, property, content }) =>
    name ? { key, name, content } : { key, property: property ?? '', content },
  ),
  link: link.map(({ hid, ...tag }) => ({ key: hid, ...tag })),
})
