import { CompilationsStore } from '@/compilations/CompilationsStore'
import { TextCopyStore } from '@/compilations/TextCopyStore'
import type { LateStoreName, StoreModule } from '@/core/store'
import { AnnotationsStore } from '@/materials/AnnotationsStore'
import { BookmarkStore } from '@/materials/BookmarkStore'
import { CategoriesStore } from '@/materials/CategoriesStore'
import { MaterialsStore } from '@/materials/MaterialsStore'
import { NoteHashtagsStore } from '@/materials/NoteHashtagsStore'
import { PlaybackStore } from '@/reader/narration/PlaybackStore'
import { OpenParameterStore } from '@/reader/opening/OpenParameterStore'
import { BookStore } from '@/reader/publication/BookStore'
import { PublicationStore } from '@/reader/publication/PublicationStore'
import { ReadingSettingsStore } from '@/reader/publication/ReadingSettingsStore'

/** The store modules that are loaded with the reader. */
export const readerStores = {
  AnnotationsStore,
  BookStore,
  BookmarkStore,
  CategoriesStore,
  CompilationsStore,
  MaterialsStore,
  NoteHashtagsStore,
  OpenParameterStore,
  PlaybackStore,
  PublicationStore,
  ReadingSettingsStore,
  TextCopyStore,
} satisfies Partial<Record<LateStoreName, StoreModule>>
