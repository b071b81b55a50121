import { AppModes, type AppMode } from '@/core/constants/application/AppModes'

/** The data of a request for the materials of one publication. */
export class MaterialsRequest {
  private materials: object | null = null

  constructor(
    private readonly editor: boolean,
    readonly bookId: string,
    private readonly classId?: string,
  ) {}

  static createBuilder(): MaterialsRequestBuilder {
    return new MaterialsRequestBuilder()
  }

  setMaterials(materials: object): void {
    this.materials = materials
  }

  /** `isDownloaded` and `studyGuide` are always the same, but they are part of the request. */
  toJSON() {
    const { editor, bookId, classId, materials } = this
    return { editor, bookId, classId, isDownloaded: true, studyGuide: false, materials }
  }

  /** Returns the request data for `ContentProvider.init`. */
  getContentProviderParams() {
    return { editor: this.editor, publicationId: this.bookId, isDownloaded: true }
  }
}

class MaterialsRequestBuilder {
  private appMode?: AppMode
  private bookId = ''
  private classId?: string

  setAppMode(appMode: AppMode): this {
    this.appMode = appMode
    return this
  }

  setBookId(bookId: string): this {
    this.bookId = bookId
    return this
  }

  setClassId(classId?: string): this {
    this.classId = classId
    return this
  }

  build(): MaterialsRequest {
    return new MaterialsRequest(this.appMode === AppModes.EDITOR, this.bookId, this.classId)
  }
}
