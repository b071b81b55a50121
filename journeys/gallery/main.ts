import GalleryPage from './GalleryPage.vue'
import { mountPage } from './mountPage'

void mountPage(GalleryPage)
