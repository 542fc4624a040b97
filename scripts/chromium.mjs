import { spawnSync } from 'node:child_process'
import { accessSync, constants, existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

// The headless shell comes first: it opens a page in a fraction of the time.
const names = [
  'chromium-headless-shell',
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'chrome',
]
const usual = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
]

/** @param {string} path */
function isProgram(path) {
  try {
    accessSync(path, constants.X_OK)
    return true
  } catch {
    return false
  }
}

/**
 * The first of these programs that is on the PATH.
 * @param {string[]} names
 */
export function onPath(...names) {
  const folders = (process.env.PATH ?? '').split(delimiter)
  return names.flatMap((name) => folders.map((folder) => join(folder, name))).find(isProgram)
}

let output = ''

/**
 * @param {string} command
 * @param {string[]} args
 */
function run(command, ...args) {
  const { status, stdout, stderr } = spawnSync(command, args, {
    encoding: 'utf8',
    maxBuffer: Infinity,
    shell: process.platform === 'win32',
  })
  output += `${stdout ?? ''}${stderr ?? ''}`
  return status === 0
}

/** @param {string} browser */
export const installFromPlaywright = (browser) => run('npx', 'playwright', 'install', browser)

/** @param {string[]} packages */
export const installFromDebian = (...packages) =>
  process.getuid?.() === 0 &&
  run('apt-get', 'update', '-q') &&
  run('apt-get', 'install', '-y', '-q', ...packages)

/**
 * The Chromium that the tests drive: the one named by CHROMIUM_PATH, one on the PATH, or Playwright's own.
 * @returns {Promise<string | undefined>}
 */
export async function findChromium() {
  if (process.env.CHROMIUM_PATH) return process.env.CHROMIUM_PATH
  const found = onPath(...names) ?? usual.find(isProgram)
  if (found) return found
  const { chromium } = await import('playwright')
  return existsSync(chromium.executablePath()) ? chromium.executablePath() : undefined
}

/**
 * As `findChromium`, installing one when there is none.
 * @returns {Promise<string>}
 */
export async function needChromium() {
  const found = await findChromium()
  if (found) return found
  console.log('No Chromium found: installing one for the tests.')
  if (!installFromPlaywright('chromium')) installFromDebian('chromium-headless-shell')
  const installed = await findChromium()
  if (installed) return installed
  console.error(output)
  throw new Error('No Chromium could be installed. Install one and name it in CHROMIUM_PATH.')
}
