import MiniSearch from 'minisearch'
import type { Class } from '../mixin'
import type { Changes } from '../recordStore'
import type { AnyStore, Store } from '../store'
import type { RecordId } from '../storeData'

interface Titled {
  id: RecordId
  title?: string | null
}

/** Finds records by the words of their titles. What changes is indexed when the next search comes. */
export class TextIndex {
  private readonly index = new MiniSearch<Titled>({ fields: ['title'] })
  /** New titles by id; nothing for records that left. */
  private readonly changes = new Map<string, string | null | undefined>()

  /** Adds a record, or takes its new title. */
  set({ id, title }: Titled): void {
    this.changes.set(String(id), title)
  }

  remove(id: unknown): void {
    this.changes.set(String(id), undefined)
  }

  /** The ids, as texts, of the records whose titles hold all words; the last letters of a word may be missing. */
  search(text: string): string[] {
    for (const [id, title] of this.changes) {
      if (this.index.has(id)) this.index.discard(id)
      if (title) this.index.add({ id, title })
    }
    this.changes.clear()
    return this.index.search(text, { prefix: true, combineWith: 'AND' }).map(({ id }) => id as string)
  }
}

/** `class CardStore extends StoreTextIndexMixin(Store<Card>)` keeps an index of all titles in `textIndex`. */
export function StoreTextIndexMixin<Base extends Class<AnyStore>>(
  Base: Base,
): Base & Class<{ readonly textIndex: TextIndex }> {
  class WithTextIndex extends (Base as Class<Store<Titled>>) {
    private titles = new TextIndex()

    get textIndex(): TextIndex {
      return this.root.titles
    }

    override insert(record: Partial<Titled>): Titled {
      return this.indexed(super.insert(record))
    }

    override update(record: Partial<Titled>, props?: Changes<Titled> | null, specifier?: unknown): Titled {
      return this.indexed(super.update(record, props, specifier))
    }

    override updateById(id: unknown, changes: Changes<Titled>, specifier?: unknown): Titled {
      this.titles.remove(id)
      return super.updateById(id, changes, specifier)
    }

    override remove(record: Partial<Titled>, ...extra: unknown[]): Titled {
      this.titles.remove(record.id)
      return super.remove(record, ...extra)
    }

    override _clear(clearListeners?: boolean): void {
      super._clear(clearListeners)
      this.titles = new TextIndex()
    }

    private indexed(record: Titled): Titled {
      this.titles.set(record)
      return record
    }
  }
  return WithTextIndex as never
}
