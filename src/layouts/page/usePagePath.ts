import { useRoute, useRouter } from 'vue-router'

/** Path and query of the page, the same by whichever of its addresses one has come. */
export function usePagePath(): string {
  const { name, params, query, fullPath } = useRoute()
  return name ? useRouter().resolve({ name, params, query }).fullPath : fullPath
}
