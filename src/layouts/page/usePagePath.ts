import { useRoute, useRouter } from 'vue-router'

/** Returns the path and query of the page. A page with several URLs always has the same path. */
export function usePagePath(): string {
  const { name, params, query, fullPath } = useRoute()
  return name ? useRouter().resolve({ name, params, query }).fullPath : fullPath
}
