// Files of component tests run one after the other in one browser: none may find what an earlier one has saved.
localStorage.clear()
sessionStorage.clear()
for (const { name } of await indexedDB.databases()) {
  await new Promise((resolve) => {
    const deletion = indexedDB.deleteDatabase(name!)
    deletion.onsuccess = deletion.onerror = resolve
  })
}

export {}
