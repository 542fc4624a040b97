/*
 * Checks two rules about services by reading the sources as text, without running the application.
 * It follows imports from the entry files, parts what is there at the start from what comes with
 * the cards, and collects the names that each part registers. These are compared with the declared
 * Services interfaces, and then with the early code that mentions late services.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'

const read = (file: string) => readFileSync(file, 'utf8')
const found = (text: string, pattern: RegExp) => [...text.matchAll(pattern)].map(([, first]) => first)
const sources = readdirSync('src', { recursive: true, encoding: 'utf8' })
  .filter((file) => /\.(ts|vue)$/.test(file) && !/\.test\b|^gallery/.test(file))
  .map((file) => join('src', file))

/** The code of a file, without what only names things: comments, types, and the reaching for a bundle. */
const codeOf = (file: string) =>
  read(file)
    .replace(/\/\*[^]*?\*\/|(?<!:)\/\/.*/g, '')
    .replace(/^(?:import|export) type [^]*?from '.*'$|^declare module [^]*?^}$|Services\['\w+'\]/gm, '')
    .replace(/(?:needing|defineBundle)\(\s*'\w+',\s*\(\) =>\s*import\('.*?'\)/g, '')

/** All files that these import, at once or later. */
function reachedFrom(...entries: string[]): string[] {
  // A Set also iterates over what is added during the loop, so each file found is visited in its
  // turn, and only once, even when imports form a circle.
  const reached = new Set(entries)
  for (const file of reached) {
    for (const path of found(codeOf(file), /(?:from |import ?\(?)'((?:@\/|\.)[^']*)'/g)) {
      const base = path.startsWith('@/') ? join('src', path.slice(2)) : join(dirname(file), path)
      // From src/a/b.ts, './x' is tried as src/a/x.ts, src/a/x/index.ts and src/a/x. The last
      // serves paths with an extension, such as .vue; a bare directory is dropped by the next
      // line.
      const target = [`${base}.ts`, `${base}/index.ts`, base].find(existsSync)
      if (target && /\.(ts|vue)$/.test(target)) reached.add(target)
    }
  }
  return [...reached]
}

const registeredBy = (files: string[]) =>
  files.flatMap((file) => [
    ...found(codeOf(file), /\.(?:service|factory|store)\(\s*'(\w+)'/g),
    ...found(codeOf(file), /\.storeLoader\(\s*'(\w+)'/g).map((name) => `${name}Loader`),
  ])

const atStart = reachedFrom('src/main.ts')
const withCards = reachedFrom('src/app/cardModules.ts', 'src/app/sidebar/menus/index.ts').filter(
  (file) => !atStart.includes(file),
)

test('every service that the types know is registered by a module', () => {
  const registered = registeredBy([...atStart, ...withCards])
  // Uses the raw text, because codeOf strips the module declarations that hold these interfaces.
  // The patterns rely on indentation: two spaces before the interface, four before a name.
  const declared = sources
    .flatMap((file) => found(read(file), /^ {2}interface Services \{$([^]*?)^ {2}\}/gm))
    .flatMap((lines) => found(lines, /^ {4}(\w+):/gm))
  // If the patterns stopped matching, the empty list would pass the next check unnoticed.
  expect(declared.length).toBeGreaterThan(100)
  expect(declared.filter((name) => !registered.includes(name))).toEqual([])
})

test('code that can run before the cards have come waits for their services', () => {
  // Stores, the board and the writes ask for these only in operations that the screens of cards call.
  const late = registeredBy(withCards).filter(
    (name) => !['attributeTypes', 'storePushUpdater'].includes(name),
  )
  const early = atStart.flatMap((file) => {
    const code = codeOf(file)
    const awaited = found(code, /const \{([^}]*)\} = await need(?:Quietly)?\('\w+'\)/g)
    // A name that the file imports, exports or has awaited through need is not reported.
    const inHand = [
      ...awaited,
      ...found(code, /^import \{([^}]*)\}/gm),
      ...found(code, /^export const (\w+)/gm),
    ].join()
    const names = (text: string, name: string) => new RegExp(`(?<!/)\\b${name}\\b`).test(text)
    return late.filter((name) => names(code, name) && !names(inHand, name)).map((name) => `${file}: ${name}`)
  })
  expect(early).toEqual([])
})
