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

/** The text comes first: a tab of the side panel is fetched when that stands, or when the tab is first shown. */
function loadTab(loader: TabLoader): Component {
  tabLoaders.push(loader)
  return defineAsyncComponent({ loader, errorComponent: TabNotLoaded })
}

/** Which components of other rooms the reader draws. */
export const readerParts: ReaderParts = {
  AnnotationSidebar,
  BaseShareControl,
  BookmarksTab: loadTab(() => import('@/materials/list/BookmarksTab.vue')),
  CompilationEditToolbar: defineRetryingComponent(
    () => import('@/compilations/editing/CompilationEditToolbar.vue'),
  ),
  CompilationsEditContextMenu: defineRetryingComponent(
    () => import('@/compilations/editing/CompilationsEditContextMenu.vue'),
  ),
  EssayTaskPopup,
  loadTabs: () => Promise.all(tabLoaders.map((load) => load())),
  NotesTab: loadTab(() => import('@/materials/list/NotesTab.vue')),
  ParaNoteContextMenu,
  ReadingSettingsTab: loadTab(() => import('@/reader/view/settings/ReadingSettingsComponent.vue')),
  SocialSharingTab: loadTab(() => import('@/compilations/sharing/SocialSharingContent.vue')),
  TableOfContentsTab: loadTab(() => import('@/reader/panel/TableOfContentsTab.vue')),
  TestEditor: defineRetryingComponent(() => import('@/materials/tests/TestEditor.vue')),
}
