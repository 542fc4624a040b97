/*
 * Takes pictures through a handler that is looked up by its service name at each call, so a change
 * of handler counts from the next call on. Until one is set, the browser's handler answers, which
 * leaves the capture to the modal and passes on its promise of a file.
 */
import { Injectable, services, type ServiceName } from '@/app/registry'

declare module '@/app/registry' {
  interface Services {
    camera: Camera
    browserCamera: BrowserCamera
    cameraModal: CameraModal
  }
}

/** Shows what the camera sees until a picture is taken. */
export interface CameraModal {
  open(): Promise<File>
}

export interface CameraHandler {
  isAvailable(): boolean
  capture(): Promise<File>
}

/** Takes pictures, through the handler that the device's configuration chose. */
export class Camera implements CameraHandler {
  private handler: ServiceName = 'browserCamera'

  setHandler(name: ServiceName): void {
    this.handler = name
  }

  isAvailable(): boolean {
    return this.chosen.isAvailable()
  }

  capture(): Promise<File> {
    return this.chosen.capture()
  }

  private get chosen(): CameraHandler {
    return services[this.handler] as CameraHandler
  }
}

export class BrowserCamera extends Injectable('cameraModal') implements CameraHandler {
  isAvailable(): boolean {
    // Browsers leave mediaDevices undefined on plain http pages, hence the cast. True does not
    // promise a camera or the user's permission.
    return !!(navigator.mediaDevices as MediaDevices | undefined)?.getUserMedia
  }

  capture(): Promise<File> {
    return this.cameraModal.open()
  }
}
