import { defineConfig } from '@playwright/test'
import { findChromium } from './scripts/chromium.mjs'

// Journeys run against the built application: `vite build` first (`npm test` does).
// With E2E_BUILD (the build's folder) and E2E_OUTPUT (for traces), several runs can go on side by side.
export default defineConfig({
  testDir: 'e2e',
  outputDir: process.env.E2E_OUTPUT ?? 'test-results',
  // Journeys wait for conditions and measure no time: patience costs only when one fails.
  timeout: 300_000,
  expect: { timeout: 30_000 },
  fullyParallel: true,
  // A worker keeps a browser and a server busy.
  workers: '65%',
  forbidOnly: Boolean(process.env.CI),
  retries: process.env.CI ? 1 : 0,
  reporter: process.env.E2E_REPORT ? [['dot'], ['json', { outputFile: process.env.E2E_REPORT }]] : 'line',
  use: {
    launchOptions: { executablePath: await findChromium() },
    viewport: { width: 1280, height: 800 },
    // Recording slows a journey down a lot: `--trace on` does it for one that fails.
    trace: process.env.CI ? 'on-first-retry' : 'off',
  },
})
