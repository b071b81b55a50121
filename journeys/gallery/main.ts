import GalleryPage from './GalleryPage.vue'
import { mountPage } from './mountPage'

await mountPage(GalleryPage)
