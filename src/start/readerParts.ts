import { defineAsyncComponent, type Component } from 'vue'
import BaseShareControl from '@/compilations/sharing/BaseShareControl.vue'
import { defineRetryingComponent } from '@/controls/defineRetryingComponent'
import AnnotationSidebar from '@/materials/margin/AnnotationSidebar.vue'
import EssayTaskPopup from '@/materials/study/editors/EssayTaskPopup.vue'
import ParaNoteContextMenu from '@/materials/study/editors/ParaNoteContextMenu.vue'
import TabNotLoaded from '@/reader/panel/TabNotLoaded.vue'
import type { ReaderParts } from '@/reader/parts/ReaderParts'

type TabLoader = () => Promise<{ default: Component }>

const tabLoaders: TabLoader[] = []

/** Defines a tab of the side panel. It is loaded after the text, or when the user first opens the tab. */
function defineTab(loader: TabLoader): Component {
  tabLoaders.push(loader)
  return defineAsyncComponent({ loader, errorComponent: TabNotLoaded })
}

/** The components of later layers that the reader shows. */
export const readerParts: ReaderParts = {
  AnnotationSidebar,
  BaseShareControl,
  BookmarksTab: defineTab(() => import('@/materials/list/BookmarksTab.vue')),
  CompilationEditToolbar: defineRetryingComponent(
    () => import('@/compilations/editing/CompilationEditToolbar.vue'),
  ),
  CompilationsEditContextMenu: defineRetryingComponent(
    () => import('@/compilations/editing/CompilationsEditContextMenu.vue'),
  ),
  EssayTaskPopup,
  loadTabs: () => Promise.all(tabLoaders.map((load) => load())),
  NotesTab: defineTab(() => import('@/materials/list/NotesTab.vue')),
  ParaNoteContextMenu,
  ReadingSettingsTab: defineTab(() => import('@/reader/view/settings/ReadingSettingsComponent.vue')),
  SocialSharingTab: defineTab(() => import('@/compilations/sharing/SocialSharingContent.vue')),
  TableOfContentsTab: defineTab(() => import('@/reader/panel/TableOfContentsTab.vue')),
  TestEditor: defineRetryingComponent(() => import('@/materials/tests/TestEditor.vue')),
}
