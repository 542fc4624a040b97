import { readdirSync, readFileSync } from 'node:fs'
import ts from 'typescript'
import { parse } from 'vue/compiler-sfc'

/** @typedef {Map<string, { plural: string | null, file: string }>} Messages */

const mayTranslate = (code) => /\b_(n|trust)?\(/.test(code)

/** The parts of a component's template that are code. */
function* templateCode(node) {
  if (node.type === 5) yield node.content.loc.source
  for (const prop of node.props ?? []) if (prop.exp) yield prop.exp.loc.source
  for (const child of node.children ?? []) yield* templateCode(child)
}

function* codeOf(file, text) {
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

/**
 * The messages of a source file, each with its plural.
 * @returns {[text: string, plural: string | null][]}
 */
export function messagesIn(file, source) {
  const found = []
  function visit(node) {
    if (ts.isCallExpression(node) && node.arguments.length) {
      const { expression: called, arguments: args } = node
      const name = ts.isPropertyAccessExpression(called) ? called.name.text : called.text
      if (['_', '_n', '_trust'].includes(name)) {
        const plural = name === '_n' ? textsOf(args[1])[0] : null
        found.push(...textsOf(args[0]).map((text) => [text, plural]))
      }
    }
    ts.forEachChild(node, visit)
  }
  if (!mayTranslate(source)) return found
  for (const code of codeOf(file, source)) {
    if (mayTranslate(code)) visit(ts.createSourceFile('code.ts', code, ts.ScriptTarget.Latest))
  }
  return found
}

const serverFile = 'src/locales/serverMessages.json'

function serverMessages() {
  const lists = JSON.parse(readFileSync(serverFile, 'utf8'))
  // A run of like activities is told in one sentence.
  const runs = lists.activities.map((text) => text.replaceAll('{object}', '{aggrObjects}'))
  return [...Object.values(lists).flat(), ...runs]
}

/**
 * Every message that the application can show, with the first file that uses it.
 * @returns {Messages}
 */
export function collectMessages() {
  const messages = new Map()
  for (const name of readdirSync('src', { recursive: true }).sort()) {
    if (!/(?<!\.test)\.(ts|vue)$/.test(name) || name.startsWith('gallery')) continue
    const file = `src/${name}`
    for (const [text, plural] of messagesIn(file, readFileSync(file, 'utf8'))) {
      if (!messages.has(text) || plural) messages.set(text, { plural, file })
    }
  }
  for (const text of serverMessages()) {
    if (!messages.has(text)) messages.set(text, { plural: null, file: serverFile })
  }
  return messages
}
