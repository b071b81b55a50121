import type { RootStore } from '@/core/readerStore'
import { store } from '@/core/rootStore'
import type { AnnotationConsoleUtils } from '@/materials/margin/AnnotationConsoleUtils'

type ToolName = keyof typeof AnnotationConsoleUtils

/** Defines a global function for the browser console. Its code is loaded only when it is called. */
const registerTool = (name: ToolName): void =>
  void Object.assign(window, {
    async [name](paraId: string, count?: number): Promise<void> {
      const { AnnotationConsoleUtils: tools } = await import('@/materials/margin/AnnotationConsoleUtils')
      await tools[name](store as RootStore, paraId, count)
    },
  })

const names: ToolName[] = ['createNoteFromParaOneByOne', 'createNoteFromParaAtMoment', 'deleteNoteFromPara']
names.forEach(registerTool)
