/** By English message: its English plural or null, its translation, and the translated plural if it has one. */
export type Catalog = Record<string, [plural: string | null, text: string, translatedPlural?: string]>

const quoted = /"((?:[^"\\]|\\.)*)"|'((?:[^'\\]|\\.)*)'|([A-Za-z_$][\w$]*)(?=\s*:)/gs

/**
 * Reads a server's catalog file, a script that defines the catalog in a variable. It is read as data and
 * never run: it may come from any server that the user names.
 */
export function readCatalog(script: string, language: string): Catalog | undefined {
  const name = `LOCALE_${language.toUpperCase()}_CATALOG`
  const start = script.indexOf('{', script.indexOf(`var ${name} =`))
  if (!script.includes(`var ${name} =`) || start < 0) return
  const json = script
    .slice(start, script.lastIndexOf('}') + 1)
    .replace(quoted, (_whole, double?: string, single?: string, bare?: string) => {
      const text = double ?? single ?? bare ?? ''
      return `"${text.replace(/\\.|"/gs, (part) => (part === "\\'" ? "'" : part === '"' ? '\\"' : part))}"`
    })
  return JSON.parse(json) as Catalog
}
