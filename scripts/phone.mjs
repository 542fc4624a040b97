import { spawnSync } from 'node:child_process'
import { cpSync, existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { chdir } from 'node:process'
import { fileURLToPath } from 'node:url'
import { installPackages } from './install.mjs'

const reasons = {
  NSCameraUsageDescription: 'Pictures that you take are attached to your cards.',
  // iOS ends an application that records a video, as its file dialog offers, and gives no reason.
  NSMicrophoneUsageDescription: 'Videos that you record are attached to your cards.',
  NSPhotoLibraryUsageDescription: 'Pictures that you choose are attached to your cards.',
  NSPhotoLibraryAddUsageDescription: 'Pictures of your cards can be saved here.',
}
const plistEntries = Object.entries(reasons).map(
  ([key, reason]) => `\t<key>${key}</key>\n\t<string>${reason}</string>\n`,
)

/** What the window for signing in would ask for. Pictures are taken by the phone's own camera application. */
const needlessRights = [
  'ACCESS_COARSE_LOCATION',
  'ACCESS_FINE_LOCATION',
  'CAMERA',
  'MODIFY_AUDIO_SETTINGS',
  'RECORD_AUDIO',
].map((right) => `    <uses-permission android:name="android.permission.${right}" tools:node="remove" />\n`)

/** What is put in place of what, in the files of a new project. */
const changes = {
  android: [
    ['variables.gradle', 'minSdkVersion = 24', 'minSdkVersion = 26'],
    ['app/src/main/AndroidManifest.xml', '<manifest', '$& xmlns:tools="http://schemas.android.com/tools"'],
    ['app/src/main/AndroidManifest.xml', '</manifest>', `${needlessRights.join('')}$&`],
    [
      'app/src/main/res/values/styles.xml',
      '<item name="android:background">@drawable/splash</item>',
      `<item name="windowSplashScreenBackground">@color/ic_launcher_background</item>
        <item name="windowSplashScreenAnimatedIcon">@mipmap/ic_launcher_foreground</item>`,
    ],
    // The bars are light, as the page between them is.
    [
      'app/src/main/res/values/styles.xml',
      'Theme.AppCompat.DayNight.NoActionBar">',
      `Theme.AppCompat.Light.NoActionBar">
        <item name="android:windowLightStatusBar">true</item>
        <item name="android:windowLightNavigationBar">true</item>`,
    ],
  ],
  ios: [
    ['App/App.xcodeproj/project.pbxproj', 'DEPLOYMENT_TARGET = 15.0', 'DEPLOYMENT_TARGET = 16.4'],
    ['App/CapApp-SPM/Package.swift', '.iOS(.v15)', '.iOS(.v16)'],
    ['App/App/Info.plist', '</dict>\n</plist>', `${plistEntries.join('')}$&`],
  ],
}

/** Where a project keeps its pictures. */
const pictures = { android: 'android/app/src/main/res', ios: 'ios/App/App/Assets.xcassets' }

function fail(message) {
  console.error(message)
  process.exit(1)
}

function run(...command) {
  const { status } = spawnSync('npx', command, { stdio: 'inherit', shell: process.platform === 'win32' })
  if (status !== 0) process.exit(status ?? 1)
}

function replace(file, old, text) {
  const before = readFileSync(file, 'utf8')
  if (!before.includes(old)) throw new Error(`${file} has no "${old}" to replace`)
  writeFileSync(file, before.replaceAll(old, text))
}

const [name] = process.argv.slice(2)
const { VITE_SERVER_URL: server } = process.env

if (Number.parseInt(process.versions.node) < 22) {
  // On Windows it holds for all lines that follow.
  const setting = server && process.platform !== 'win32' ? `VITE_SERVER_URL=${server} ` : ''
  fail(`This needs Node 22 or later. To borrow one: ${setting}npx -y -p node@24 npm run ${name}`)
}

chdir(fileURLToPath(new URL('..', import.meta.url)))
installPackages()

const { version } = JSON.parse(readFileSync('node_modules/@capacitor/cli/package.json', 'utf8'))
const maker = `Capacitor ${Number.parseInt(version)}`
const stamp = `${name}/.made-by`
const isNew = !existsSync(name)
if (!isNew && (!existsSync(stamp) || readFileSync(stamp, 'utf8') !== maker)) {
  fail(`${maker} didn't make ${name}/, and stores may refuse it. Delete that folder, then run this again.`)
}

run('vite', 'build', '--logLevel', 'warn')
run('cap', isNew ? 'add' : 'sync', name)
if (isNew) {
  for (const [file, old, text] of changes[name]) replace(`${name}/${file}`, old, text)
  const folder = pictures[name]
  for (const file of readdirSync(folder, { recursive: true })) {
    if (file.endsWith('.png')) rmSync(`${folder}/${file}`)
  }
  cpSync(`scripts/phone/${name}`, folder, { recursive: true })
  writeFileSync(stamp, maker)
}
// Without it the page stays between Android's bars, whose dark signs are lost on dark pages.
if (name === 'android') replace('android/app/src/main/assets/public/index.html', ' viewport-fit=cover,', '')
run('cap', 'open', name)
