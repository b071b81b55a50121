import { useRoute, useRouter } from 'vue-router'

/** Returns the path and query of the page. If several URLs lead to the page, the result is always the same. */
export function usePagePath(): string {
  const { name, params, query, fullPath } = useRoute()
  return name ? useRouter().resolve({ name, params, query }).fullPath : fullPath
}
