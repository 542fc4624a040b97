import type { Class } from '../mixin'
import type { Changes } from '../recordStore'
import type { AnyStore, Store } from '../store'
import type { RecordId } from '../storeData'

interface Titled {
  id: RecordId
  title?: string | null
}

const wordsOf = (text: string): string[] =>
  text
    .toLowerCase()
    .split(/[\s\p{P}]+/u)
    .filter(Boolean)

/** Finds records by the words of their titles. Thousands of them are read faster than an index of their words is kept. */
export class TextIndex {
  private readonly titles = new Map<string, string>()

  /** Adds a record, or takes its new title. */
  set({ id, title }: Titled): void {
    if (title) this.titles.set(String(id), title)
    else this.remove(id)
  }

  remove(id: unknown): void {
    this.titles.delete(String(id))
  }

  /**
   * The ids, as texts, of the records whose titles hold all words, the shortest title first. The last letters of a word
   * may be missing.
   */
  search(text: string): string[] {
    const wanted = wordsOf(text)
    if (!wanted.length) return []
    return [...this.titles]
      .filter(([, title]) => {
        const words = wordsOf(title)
        return wanted.every((start) => words.some((word) => word.startsWith(start)))
      })
      .sort(([, one], [, other]) => one.length - other.length)
      .map(([id]) => id)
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
