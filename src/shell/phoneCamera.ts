/*
 * Takes a picture through the bridge and hands it on as a File, with the name cut from its
 * address.
 */
import type { CameraHandler } from '@/app/common/browser/camera'
import { bridge } from './bridge'

declare module '@/app/registry' {
  interface Services {
    phoneCamera: PhoneCamera
  }
}

export class PhoneCamera implements CameraHandler {
  isAvailable(): boolean {
    return !!bridge.takePicture && !!bridge.readFile
  }

  /** Rejects when the user takes no picture. */
  async capture(): Promise<File> {
    const url = await bridge.takePicture!()
    const picture = await bridge.readFile!(url)
    // "/tmp/a.jpg?1" gives "a.jpg"; a path that ends in a slash gives an empty name, hence the
    // fallback.
    const name = new URL(url, location.href).pathname.split('/').pop() || 'picture.jpg'
    return new File([picture], name, { type: picture.type || 'image/jpeg' })
  }
}
