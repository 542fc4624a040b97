import { relative, resolve } from 'node:path'
import js from '@eslint/js'
import prettier from 'eslint-config-prettier'
import vue from 'eslint-plugin-vue'
import globals from 'globals'
import typescript from 'typescript'
import ts from 'typescript-eslint'

/** What a template may show without `_()`: signs, names, and the few texts that are English in every language. */
const untranslated = [
  '/^\\P{L}+$/u',
  'Morvane',
  'https://',
  'jo@company.com',
  'Shift +',
  'URLs',
  'Consume URL',
  'Metadata URL',
  'Attributes',
  'Delete team',
  'Toggle select all / unselect all',
  'Your work email address',
  "You haven't been invited to any workspaces",
  '/^Your current permission settings.*/s',
]
const spoken = { '/.+/': ['alt', 'aria-label', 'label', 'placeholder', 'title'] }

/** What these functions are given is remembered for good, and `<script setup>` runs anew for every component. */
const onceForAll = {
  create: ({ report, sourceCode }) => ({
    'CallExpression[callee.name=/^(lazy|neededOffline)$/]'(node) {
      const { children = [] } = sourceCode.parserServices.getDocumentFragment?.() ?? {}
      const isAround = ({ range, startTag }) =>
        range[0] < node.range[0] &&
        node.range[1] < range[1] &&
        startTag.attributes.some(({ key }) => key.name === 'setup')
      if (children.some(isAround)) report({ node, message: 'This belongs into a plain <script>' })
    },
  }),
}

const src = resolve(import.meta.dirname, 'src')

/** A file names only these places of `src`, in any form of import. */
const knows = {
  meta: { schema: false },
  create: ({ filename, options: places, report }) => ({
    'Literal.source'(node) {
      const path = node.value.replace(/^@(?=\/)/, src)
      const place = relative(src, resolve(filename, '..', path))
      const isKnown = places.some((known) => `${place}/`.startsWith(`${known}/`))
      if (/^[./]/.test(path) && !isKnown) report({ node, message: `This layer may not know of ${place}` })
    },
  }),
}

/** Imports point one way: `store` ← `services` ← `common` ← the modules. All may name what `registry` holds. */
const layer = (folder, ...others) => ({
  files: [`src/${folder}/**`],
  ignores: ['**/*.test.ts', '**/*.test-d.ts'],
  plugins: { layers: { rules: { knows } } },
  rules: { 'layers/knows': ['error', folder, ...others] },
})

/**
 * The linter gives TypeScript the script of a component in place of its file. Had TypeScript read the whole file before,
 * each component would be a change after which all types are found anew: that doubles the time.
 */
const { readFile } = typescript.sys
typescript.sys.readFile = (path, encoding) => {
  const text = readFile(path, encoding)
  return path.endsWith('.vue') ? /<script[^>]*>([^]*?)<\/script>/.exec(text)?.[1] : text
}

export default ts.config(
  { ignores: ['dist', 'node_modules', 'test-results', 'android', 'ios'] },
  js.configs.recommended,
  ...vue.configs['flat/recommended'],
  {
    files: ['**/*.ts', '**/*.vue'],
    extends: [...ts.configs.recommendedTypeChecked],
    languageOptions: {
      globals: { ...globals.browser },
      parserOptions: {
        parser: ts.parser,
        projectService: true,
        extraFileExtensions: ['.vue'],
        tsconfigRootDir: import.meta.dirname,
      },
    },
    rules: {
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_$' }],
      '@typescript-eslint/no-unsafe-declaration-merging': 'off',
      // Names of services and modules are augmented into these interfaces.
      '@typescript-eslint/no-empty-object-type': 'off',
      'vue/multi-word-component-names': 'off',
      'vue/require-default-prop': 'off',
      'vue/no-v-html': 'error',
    },
  },
  // The typed rules bring a parser for all files: components need Vue's around it.
  ...vue.configs['flat/base'],
  {
    files: ['src/**/*.vue'],
    ignores: ['src/gallery/**'],
    plugins: { morvane: { rules: { 'once-for-all': onceForAll } } },
    rules: {
      'morvane/once-for-all': 'error',
      'vue/no-bare-strings-in-template': ['error', { allowlist: untranslated, attributes: spoken }],
    },
  },
  { files: ['scripts/**', '*.js', '**/*.mjs'], languageOptions: { globals: globals.node } },
  layer('store'),
  layer('services', 'store', 'app/registry'),
  layer('app/common', 'services', 'store', 'links', 'locales', 'app/registry', 'app/live', 'app/screen'),
  prettier,
)
