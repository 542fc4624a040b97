import { spawn } from 'node:child_process'
import { mkdirSync, readFileSync, rmSync } from 'node:fs'
import { relative } from 'node:path'
import { chdir, platform } from 'node:process'
import { fileURLToPath } from 'node:url'
import { needChromium } from './chromium.mjs'
import { installPackages } from './install.mjs'
import { needWebKit } from './webkit.mjs'

chdir(fileURLToPath(new URL('..', import.meta.url)))
installPackages()

/** They are installed, where they are missing, while the first checks run. */
const browsers = new Promise((resolve) => setImmediate(resolve)).then(async () => {
  process.env.CHROMIUM_PATH = await needChromium()
  return needWebKit()
})

const reports = 'node_modules/.cache/reports'
rmSync(reports, { recursive: true, force: true })
mkdirSync(reports, { recursive: true })

let passed = 0
let failed = 0
/** @type {string[]} */
const secondTries = []

/** They can use every core at any time. So they have the time that the others leave, which are long or wait a lot. */
const patient = 'unit tests'

/**
 * Runs one check and counts its tests by `count`, or the check itself as one.
 * @param {string} name
 * @param {string} command
 * @param {() => [number, number]} [count]
 */
async function check(name, command, count) {
  const began = Date.now()
  const makesWay = name === patient && platform !== 'win32'
  const line = makesWay ? `nice -n 10 ${command}` : command
  const child = spawn(line, { shell: true, env: { ...process.env, FORCE_COLOR: '0' } })
  let output = ''
  child.stdout.on('data', (data) => (output += data))
  child.stderr.on('data', (data) => (output += data))
  const code = await new Promise((resolve) => child.on('close', resolve))
  let [good, bad] = code === 0 ? [1, 0] : [0, 1]
  if (count) {
    try {
      const counted = count()
      // A run can fail although each of its tests passed.
      ;[good, bad] = [counted[0], code === 0 ? counted[1] : Math.max(1, counted[1])]
    } catch {
      bad = 1
      good = 0
    }
  }
  passed += good
  failed += bad
  const seconds = ((Date.now() - began) / 1000).toFixed(0)
  console.log(`${bad ? '✗' : '✓'} ${name} (${good} passed, ${seconds} s)`)
  if (bad) console.log(output.trimEnd().replace(/^/gm, '    '))
  return bad === 0
}

/** @param {string} file */
const report = (file) => JSON.parse(readFileSync(`${reports}/${file}.json`, 'utf8'))

/**
 * @param {string} name
 * @param {string[]} projects
 */
const vitest = (name, ...projects) =>
  check(
    name,
    `npx vitest run ${projects.map((project) => `--project ${project}`).join(' ')} --reporter=dot --silent=passed-only --reporter=json --outputFile.json=${reports}/${projects[0]}.json`,
    () => {
      const { numPassedTests, numFailedTests, testResults } = report(projects[0])
      for (const { name: file, assertionResults } of testResults) {
        for (const { status, failureMessages, fullName } of assertionResults) {
          // A test keeps the failures of its earlier tries.
          if (status === 'passed' && failureMessages?.length)
            secondTries.push(`${relative('.', file)}: ${fullName}`)
        }
      }
      return [numPassedTests, numFailedTests]
    },
  )

/** The journeys of a suite in Playwright's report, however deep they stand. */
const specsOf = ({ specs = [], suites = [] }) => [...specs, ...suites.flatMap(specsOf)]

async function journeys() {
  if (!(await check('build', 'npx vite build --logLevel warn'))) return
  await check('no top-level await', 'node scripts/topLevelAwait.mjs dist/assets')
  await check('journeys', `E2E_REPORT=${reports}/e2e.json npx playwright test`, () => {
    const { stats, suites } = report('e2e')
    for (const { file, title, tests } of specsOf({ suites })) {
      if (tests.some(({ status }) => status === 'flaky')) secondTries.push(`e2e/${file}: ${title}`)
    }
    return [stats.expected + stats.flaky, stats.unexpected]
  })
}

async function readSource() {
  await check(
    'types',
    'npx vue-tsc --noEmit --incremental --tsBuildInfoFile node_modules/.cache/types.tsbuildinfo',
  )
  // Their own settings are stricter.
  await check('types of the core', 'npx tsc --noEmit -p src/store && npx tsc --noEmit -p src/services')
  await check('format', 'npx prettier --check --cache .')
  await check('dead code', 'npx knip --no-progress')
}

await Promise.all([
  browsers.then(journeys),
  browsers.then(() => vitest('component tests', 'browser')),
  browsers.then(() => vitest(patient, 'unit', 'zones')),
  readSource(),
  check('lint', 'npm run --silent lint'),
])

if (secondTries.length)
  console.log(['\nPassed only at the second try, and to be mended:', ...secondTries].join('\n  '))
if (!(await browsers))
  console.log(
    '\nNothing was tried in WebKit: neither `WebKitWebDriver` and `Xvfb` nor Playwright’s build is installed.',
  )
console.log(`\n${passed} passed, ${failed} failed`)
process.exit(failed ? 1 : 0)
