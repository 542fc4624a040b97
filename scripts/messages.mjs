import { readdirSync, readFileSync } from 'node:fs'
import ts from 'typescript'
import { parse } from 'vue/compiler-sfc'

/** The parts of a component's template that are code. */
function* templateCode(node) {
  if (node.type === 5) yield node.content.loc.source
  for (const prop of node.props ?? []) if (prop.exp) yield prop.exp.loc.source
  for (const child of node.children ?? []) yield* templateCode(child)
}

function* codeOf(file) {
  const text = readFileSync(file, 'utf8')
  if (file.endsWith('.ts')) return yield text
  const { script, scriptSetup, template } = parse(text).descriptor
  for (const block of [script, scriptSetup]) if (block) yield block.content
  // In brackets, a record is not taken for a block.
  if (template) for (const code of templateCode(template.ast)) yield `(${code})`
}

/** The texts that an argument can stand for: one, or those of a choice. */
function textsOf(node) {
  if (ts.isStringLiteralLike(node)) return [node.text]
  if (ts.isParenthesizedExpression(node)) return textsOf(node.expression)
  if (ts.isConditionalExpression(node)) return [...textsOf(node.whenTrue), ...textsOf(node.whenFalse)]
  if (!ts.isBinaryExpression(node)) return []
  const [left, right] = [textsOf(node.left), textsOf(node.right)]
  const isJoined = node.operatorToken.kind === ts.SyntaxKind.PlusToken
  return isJoined ? left.flatMap((start) => right.map((end) => start + end)) : [...left, ...right]
}

/** Every message of the source, in the form of a catalog that has no translations yet. */
const catalog = {}

function collect(node) {
  if (ts.isCallExpression(node)) {
    const { expression: called, arguments: args } = node
    const name = ts.isPropertyAccessExpression(called) ? called.name.text : called.getText()
    if (name === '_n' && args.length > 1) {
      const [plural] = textsOf(args[1])
      for (const text of textsOf(args[0])) catalog[text] = [plural, '', '']
    } else if ((name === '_' || name === '_trust') && args.length) {
      for (const text of textsOf(args[0])) catalog[text] ??= [null, '']
    }
  }
  ts.forEachChild(node, collect)
}

const files = readdirSync('src', { recursive: true }).filter((file) => /(?<!\.test)\.(ts|vue)$/.test(file))

for (const file of files) {
  for (const code of codeOf(`src/${file}`)) {
    collect(ts.createSourceFile('code.ts', code, ts.ScriptTarget.Latest, true))
  }
}

const sorted = Object.entries(catalog).sort(([a], [b]) => (a < b ? -1 : 1))
console.log(JSON.stringify(Object.fromEntries(sorted), null, 2))
