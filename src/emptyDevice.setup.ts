import { afterEach } from 'vitest'
import { openNow } from './app/common/layers/closing'

// Files of component tests run one after the other in one browser: none may find what an earlier one has saved.
localStorage.clear()
sessionStorage.clear()
for (const { name } of await indexedDB.databases()) {
  await new Promise((resolve) => {
    const deletion = indexedDB.deleteDatabase(name!)
    deletion.onsuccess = deletion.onerror = resolve
  })
}

// A dialog that a test leaves open would lie over the next one's page.
afterEach(() => {
  for (const layer of openNow().toReversed()) layer.close('page left')
})
