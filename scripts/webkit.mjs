import { existsSync } from 'node:fs'
import { installFromDebian, installFromPlaywright, onPath } from './chromium.mjs'

/**
 * The WebKit that the tests drive: Debian's with a screen for it, or Playwright's own build.
 * @returns {Promise<'debian' | 'playwright' | undefined>}
 */
export async function findWebKit() {
  if (onPath('WebKitWebDriver') && onPath('Xvfb')) return 'debian'
  const { webkit } = await import('playwright')
  return existsSync(webkit.executablePath()) ? 'playwright' : undefined
}

/** As `findWebKit`, after trying to install one when there is none. */
export async function needWebKit() {
  const found = await findWebKit()
  if (found) return found
  console.log('No WebKit found: installing one for the tests.')
  // Playwright's build lacks libraries on most Linux machines.
  if (process.platform === 'linux') installFromDebian('webkit2gtk-driver', 'xvfb')
  else installFromPlaywright('webkit')
  return findWebKit()
}
