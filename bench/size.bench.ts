import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { build } from 'vite'

/** Kilobytes of script that a browser loads before it can show the first screen, compressed. */
const LIMIT = 200

const folder = mkdtempSync(join(tmpdir(), 'morvane-'))
await build({ logLevel: 'error', build: { outDir: folder, emptyOutDir: true } })
const page = readFileSync(join(folder, 'index.html'), 'utf8')
const scripts = [...page.matchAll(/(?:src|href)="([^"]+\.js)"/g)].map(([, file]) =>
  readFileSync(join(folder, file)),
)
rmSync(folder, { recursive: true })

const size = scripts.reduce((sum, script) => sum + gzipSync(script).length, 0) / 1000
console.log(`script before the first screen: ${size.toFixed(0)} kB (at most ${LIMIT})`)
process.exit(scripts.length && size <= LIMIT ? 0 : 1)
