import { playwright } from '@vitest/browser-playwright'
import { defineConfig, mergeConfig } from 'vitest/config'
import base from './vite.config.ts'
import { findChromium } from './scripts/chromium.mjs'

// Several tests wait for a real server or browser: on a busy machine, one may come too late once.
const retry = process.env.CI ? 1 : 0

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
          test: {
            name: 'unit',
            retry,
            environment: 'node',
            setupFiles: ['src/patience.setup.ts'],
            include: ['{src,server}/**/*.test.ts'],
            exclude: ['**/*.browser.test.ts'],
          },
        },
        {
          extends: true,
          test: {
            name: 'browser',
            retry,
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
