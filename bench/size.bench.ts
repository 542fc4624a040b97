import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { withBuild } from './application.ts'

/** Kilobytes of script that a browser loads before it can show the first screen, compressed. */
const LIMIT = 200

const scripts = await withBuild((folder) => {
  const page = readFileSync(join(folder, 'index.html'), 'utf8')
  return [...page.matchAll(/(?:src|href)="([^"]+\.js)"/g)].map(([, file]) => readFileSync(join(folder, file)))
})

const size = scripts.reduce((sum, script) => sum + gzipSync(script).length, 0) / 1000
console.log(`script before the first screen: ${size.toFixed(0)} kB (at most ${LIMIT})`)
process.exit(scripts.length && size <= LIMIT ? 0 : 1)
