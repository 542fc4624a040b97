/*
 * Builds the application into a cache folder, then runs the chosen files of `bench` one after
 * another, each in a process of its own. Arguments choose by part of a file name; the exit code is
 * 1 as soon as one run fails.
 */
import { spawnSync } from 'node:child_process'
import { readdirSync } from 'node:fs'
import { chdir } from 'node:process'
import { fileURLToPath } from 'node:url'
import { needChromium } from './chromium.mjs'
import { installPackages } from './install.mjs'

chdir(fileURLToPath(new URL('..', import.meta.url)))
installPackages()
process.env.CHROMIUM_PATH = await needChromium()

/**
 * A static import would be resolved before `installPackages` has run.
 */
const { build } = await import('vite')
process.env.BENCH_BUILD = 'node_modules/.cache/bench'
await build({ build: { outDir: process.env.BENCH_BUILD }, logLevel: 'error' })

// Each benchmark prints its figures and fails when it breaks one of its limits.
const wanted = process.argv.slice(2)
const files = readdirSync('bench').filter((file) => file.endsWith('.bench.ts'))
const failed = files.filter((file) => {
  if (wanted.length && !wanted.some((word) => file.includes(word))) return false
  console.log(`\n${file.replace('.bench.ts', '')}`)
  // A run killed by a signal has the status null, so it counts as failed too.
  return spawnSync(process.execPath, ['--import', 'tsx', `bench/${file}`], { stdio: 'inherit' }).status !== 0
})
if (failed.length) console.log(`\nOver their limits: ${failed.join(', ')}`)
process.exit(failed.length ? 1 : 0)
