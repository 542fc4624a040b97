import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { chdir } from 'node:process'
import { fileURLToPath } from 'node:url'
import { installPackages } from './install.mjs'

const reasons = {
  NSCameraUsageDescription: 'Pictures that you take are attached to your cards.',
  NSPhotoLibraryUsageDescription: 'Pictures that you choose are attached to your cards.',
  NSPhotoLibraryAddUsageDescription: 'Pictures of your cards can be saved here.',
}
const plistEntries = Object.entries(reasons)
  .map(([key, reason]) => `\n\t<key>${key}</key>\n\t<string>${reason}</string>`)
  .join('')

/** What the plug-ins need changed in a new project of each platform. */
const platforms = {
  android: {
    file: 'android/variables.gradle',
    adapt: (text) => text.replace('minSdkVersion = 23', 'minSdkVersion = 26'),
  },
  ios: {
    file: 'ios/App/App/Info.plist',
    adapt: (text) => (text.includes('NSCamera') ? text : text.replace('<dict>', `<dict>${plistEntries}`)),
  },
}

function run(...command) {
  const { status } = spawnSync('npx', command, { stdio: 'inherit', shell: process.platform === 'win32' })
  if (status !== 0) process.exit(status ?? 1)
}

const [name] = process.argv.slice(2)
const { file, adapt } = platforms[name]

chdir(fileURLToPath(new URL('..', import.meta.url)))
installPackages()
run('vite', 'build', '--logLevel', 'warn')
if (!existsSync(name)) run('cap', 'add', name)
writeFileSync(file, adapt(readFileSync(file, 'utf8')))
run('cap', 'sync', name)
run('cap', 'open', name)
