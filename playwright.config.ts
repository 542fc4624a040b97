import { defineConfig } from '@playwright/test'
import { findChromium } from './scripts/chromium.mjs'

const port = Number(process.env.E2E_PORT ?? 4200)
const serverPort = port + 1
const env = { MORVANE_SERVER_PORT: String(serverPort) }

// Journeys run against the built application: `vite build` first (`npm test` does).
export default defineConfig({
  testDir: 'e2e',
  outputDir: 'test-results',
  timeout: 60_000,
  expect: { timeout: 10_000 },
  // The journeys share one local server and its data.
  workers: 1,
  retries: process.env.CI ? 1 : 0,
  reporter: process.env.E2E_REPORT ? [['line'], ['json', { outputFile: process.env.E2E_REPORT }]] : 'line',
  use: {
    baseURL: `http://localhost:${port}`,
    launchOptions: { executablePath: await findChromium() },
    viewport: { width: 1280, height: 800 },
    trace: 'retain-on-failure',
  },
  webServer: [
    {
      command: 'node --import tsx server/main.ts --test-controls',
      url: `http://127.0.0.1:${serverPort}/api/1.0/config`,
      env,
    },
    { command: `npx vite preview --port ${port}`, url: `http://localhost:${port}`, env },
  ],
})
