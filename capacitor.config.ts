import type { CapacitorConfig } from '@capacitor/cli'

/** For `npx cap`, which puts the built application into the phone projects. */
export default {
  appId: 'app.morvane.client',
  appName: 'Morvane',
  webDir: 'dist',
  // Photos are enlarged with two fingers.
  zoomEnabled: true,
  android: { minWebViewVersion: 111 },
  plugins: {
    // The home screen hides it, once it is clear who is signed in.
    SplashScreen: { launchAutoHide: false },
    // The application is light, whatever the phone is set to: the clock above it is always dark.
    SystemBars: { style: 'LIGHT' },
  },
} satisfies CapacitorConfig
