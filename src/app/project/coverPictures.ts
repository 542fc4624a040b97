/*
 * Swaps a project's cover address for null while its picture is fetched in the background, and
 * puts it back if that succeeds. The path leads from prepare, which parks the address in
 * _image_cover_url, through load and attempt to show, which writes the outcome to the store. The
 * parked address also decides whether work goes on: once the store holds another one, or the
 * project is gone, the result is dropped.
 */
import { pictureUrl } from '@/app/common/safe'
import type { Project } from '@/services/records'
import { delay } from '@/store/delay'
import type { ProjectStore } from './projectStore'

const retries = 10

const loadPicture = (address: string) =>
  new Promise((resolve, reject) => {
    const picture = new Image()
    picture.onload = resolve
    picture.onerror = reject
    picture.src = pictureUrl(address) ?? ''
  })

/** Holds the cover of a workspace back until its picture has loaded, so that no screen shows half of it. */
export class CoverPictures {
  /** Addresses on their way, by workspace. */
  private readonly loading = new Map<number, string>()

  constructor(private readonly store: ProjectStore) {}

  prepare(project: Project): void {
    const { id, image_cover_url: address, image_cover_loaded, image_cover_loading } = project
    if (address && !image_cover_loaded) {
      // A fresh copy of a record whose cover is already showing is marked as loaded, or else the
      // cover would vanish and load again.
      const held = this.store.tryGet(id)
      if (held !== project && held?.image_cover_url === address) {
        project.image_cover_loaded = true
        return
      }
      Object.assign(project, {
        _image_cover_url: address,
        image_cover_url: null,
        image_cover_loading: true,
        image_cover_loaded: false,
      })
      void this.load(id, address)
    } else if (address === null && !image_cover_loading) {
      Object.assign(project, {
        _image_cover_url: null,
        image_cover_loading: false,
        image_cover_loaded: false,
      })
    }
  }

  private async load(id: number, address: string): Promise<void> {
    // The same address is fetched once at a time; a different one takes over the entry.
    if (this.loading.get(id) === address) return
    this.loading.set(id, address)
    // The workspace may have gone, or have another cover by now.
    const isWanted = () => this.store.tryGet(id)?._image_cover_url === address
    // The first check of isWanted comes before the first try and reads the store, so the prepared
    // record must have arrived there by then.
    await delay(10)
    const isLoaded = await this.attempt(address, isWanted)
    // A newer address may own the entry by now, and then it has to stay.
    if (this.loading.get(id) === address) this.loading.delete(id)
    if (isWanted()) this.show(id, isLoaded ? address : null)
  }

  private async attempt(address: string, isWanted: () => boolean): Promise<boolean> {
    // One try and up to ten repeats, a second apart, make eleven at most.
    for (let attempt = 0; attempt <= retries && isWanted(); attempt++) {
      if (attempt) await delay(1000)
      try {
        await loadPicture(address)
        return true
      } catch {
        // The server may still be making it.
      }
    }
    return false
  }

  private show(id: number, address: string | null): void {
    this.store.update({
      id,
      _image_cover_url: address,
      image_cover_url: address,
      image_cover_loading: false,
      image_cover_loaded: !!address,
    })
  }
}
