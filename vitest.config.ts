import { playwright } from '@vitest/browser-playwright'
import type { Plugin } from 'vite'
import { defineConfig, mergeConfig } from 'vitest/config'
import base from './vite.config.ts'
import { findChromium } from './scripts/chromium.mjs'

// Several tests wait for a real server or browser: on a busy machine, one may come too late once.
const retry = process.env.CI ? 1 : 0

/**
 * Each file of component tests has a page of its own, which reads nearly the whole application. The browser asks for a
 * module only once, as long as nobody edits: not by `server.headers`, which would keep mocks for other files, too.
 */
const keepModules: Plugin = {
  name: 'keep-modules',
  apply: () => process.argv.includes('run'),
  configureServer({ middlewares }) {
    middlewares.use((_request, response, next) => {
      const writeHead = response.writeHead.bind(response) as (...head: unknown[]) => typeof response
      response.writeHead = (...head: unknown[]) => {
        if (response.getHeader('Content-Type') === 'text/javascript')
          response.setHeader('Cache-Control', 'max-age=3600')
        return writeHead(...head)
      }
      next()
    })
  },
}

const unit = {
  retry,
  environment: 'node',
  setupFiles: ['src/patience.setup.ts'],
  include: ['{src,server}/**/*.test.ts'],
}

export default mergeConfig(
  base,
  defineConfig({
    // Several runs may go on side by side.
    server: { strictPort: false },
    test: {
      // Tests wait for conditions and measure no time: patience costs only when one fails.
      testTimeout: 120_000,
      hookTimeout: 120_000,
      expect: { poll: { timeout: 30_000 } },
      projects: [
        {
          extends: true,
          test: { ...unit, name: 'unit', pool: 'threads', exclude: ['**/*.{browser,zones}.test.ts'] },
        },
        // Threads have the time zone of their process.
        {
          extends: true,
          test: { ...unit, name: 'zones', pool: 'forks', include: ['{src,server}/**/*.zones.test.ts'] },
        },
        {
          extends: true,
          plugins: [keepModules],
          test: {
            name: 'browser',
            retry,
            // The more pages are open side by side, the more of them read everything anew.
            maxWorkers: 2,
            sequence: { groupOrder: 1 },
            include: ['src/**/*.browser.test.ts'],
            setupFiles: ['src/patience.setup.ts', 'src/emptyDevice.setup.ts'],
            browser: {
              enabled: true,
              headless: true,
              screenshotFailures: false,
              provider: playwright({ launchOptions: { executablePath: await findChromium() } }),
              instances: [{ browser: 'chromium', viewport: { width: 1280, height: 800 } }],
            },
          },
        },
      ],
    },
  }),
)
