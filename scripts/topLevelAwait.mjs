import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { parseSync } from 'vite'

// Refuses a folder of built files in which one waits at its top level. Whatever imports such a file waits, too: for
// ever, if the file waits for something that needs the importer. Safari lets the importer run too early instead.

/** Whether a piece of the syntax tree waits without any function being called. */
function waits(node) {
  if (typeof node !== 'object' || node === null || /Function/.test(node.type)) return false
  return node.type === 'AwaitExpression' || node.await === true || Object.values(node).some(waits)
}

const [folder] = process.argv.slice(2)
const waiting = readdirSync(folder).filter((name) => {
  if (!name.endsWith('.js')) return false
  const code = readFileSync(join(folder, name), 'utf8')
  return code.includes('await') && waits(parseSync(name, code).program)
})

if (waiting.length) {
  console.error(`These files wait at their top level:\n  ${waiting.join('\n  ')}`)
  process.exit(1)
}
