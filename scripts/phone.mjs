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

/** In the edge-to-edge windows of Android 15, the keyboard covers the page in place of shrinking it. */
const edgeToEdgeDeclined = '<item name="android:windowOptOutEdgeToEdgeEnforcement">true</item>'

/** What has to change in the files of a new project of each platform. */
const changes = {
  android: {
    'android/variables.gradle': (text) => text.replace('minSdkVersion = 23', 'minSdkVersion = 26'),
    'android/app/src/main/res/values/styles.xml': (text) =>
      text.includes(edgeToEdgeDeclined)
        ? text
        : text.replace(/<style name="AppTheme\.NoActionBar.*>/g, `$&\n        ${edgeToEdgeDeclined}`),
  },
  ios: {
    'ios/App/Podfile': (text) => text.replace("platform :ios, '14.0'", "platform :ios, '16.4'"),
    'ios/App/App.xcodeproj/project.pbxproj': (text) =>
      text.replaceAll('IPHONEOS_DEPLOYMENT_TARGET = 14.0', 'IPHONEOS_DEPLOYMENT_TARGET = 16.4'),
    'ios/App/App/Info.plist': (text) =>
      text.includes('NSCamera') ? text : text.replace('<dict>', `<dict>${plistEntries}`),
  },
}

function run(...command) {
  const { status } = spawnSync('npx', command, { stdio: 'inherit', shell: process.platform === 'win32' })
  if (status !== 0) process.exit(status ?? 1)
}

const [name] = process.argv.slice(2)

chdir(fileURLToPath(new URL('..', import.meta.url)))
installPackages()
run('vite', 'build', '--logLevel', 'warn')
if (!existsSync(name)) run('cap', 'add', name)
for (const [file, change] of Object.entries(changes[name])) {
  writeFileSync(file, change(readFileSync(file, 'utf8')))
}
run('cap', 'sync', name)
run('cap', 'open', name)
