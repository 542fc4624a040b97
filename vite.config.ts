import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig, type Plugin } from 'vite'

const serverUrl = `http://127.0.0.1:${process.env.MORVANE_SERVER_PORT ?? 4100}`

// The application and the server's own pages share one origin, so that cookies and pictures just work.
const proxy = Object.fromEntries(
  ['/api', '/admin', '/login', '/signup', '/logout', '/outbox', '/static', '/files', '/test'].map((path) => [
    path,
    serverUrl,
  ]),
)

/**
 * A server answers "/f/contact" with the same page. Browsers fetch ahead what a page names, and would look for the files
 * in "/f" before its first script has put the address right: so they are named by a script, too.
 */
const nameFilesLate: Plugin = {
  name: 'name-files-late',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler: (html) =>
      html.replace(
        /<script type="module"[^]*(?=\n\s*<\/head>)/,
        (tags) => `<script>document.write(\`${tags.replaceAll('</', '<\\/')}\`)</script>`,
      ),
  },
}

export default defineConfig({
  plugins: [vue(), nameFilesLate],
  base: './',
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  server: { host: '127.0.0.1', strictPort: true, proxy },
  preview: { host: '127.0.0.1', strictPort: true, proxy },
  // Named here, so that a test run doesn't stop half-way to prepare them.
  optimizeDeps: {
    include: [
      'dayjs',
      'dayjs/locale/de',
      'dayjs/locale/es',
      'dayjs/locale/fr',
      'dayjs/plugin/localizedFormat',
      'dayjs/plugin/relativeTime',
      'dayjs/plugin/updateLocale',
      'dayjs/plugin/utc',
      '@ctrl/tinycolor',
      '@floating-ui/dom',
      'chart.js/auto',
      'chartjs-plugin-datalabels',
      'gridstack',
      '@vueuse/core',
      'idb-keyval',
      'jspdf',
      'markdown-it',
      'prosemirror-commands',
      'prosemirror-dropcursor',
      'prosemirror-gapcursor',
      'prosemirror-history',
      'prosemirror-inputrules',
      'prosemirror-keymap',
      'prosemirror-markdown',
      'prosemirror-model',
      'prosemirror-schema-list',
      'prosemirror-state',
      'prosemirror-view',
      'socket.io-client',
      'vue',
      'vue-router',
    ],
  },
  build: {
    target: 'es2022',
    chunkSizeWarningLimit: 1000,
    // One stylesheet: a sheet that fails to arrive with its screen is never asked for again.
    cssCodeSplit: false,
    rolldownOptions: {
      // A group may hold what a page would fetch later.
      checks: { ineffectiveDynamicImport: false },
      output: {
        codeSplitting: {
          // Else a first board would ask for more than a hundred small files.
          groups: [
            { name: 'start', tags: ['$initial'], priority: 1 },
            { name: 'shared', test: /src[\\/]app/, minShareCount: 4 },
          ],
        },
      },
    },
  },
})
