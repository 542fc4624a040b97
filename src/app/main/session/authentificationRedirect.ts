import { Injectable } from '@/app/registry'
import type { SignInHandler } from './authentification'

declare module '@/app/registry' {
  interface Services {
    authentificationRedirect: AuthentificationRedirect
  }
}

/** Signs in on the server's own pages, which leave a cookie: for a browser without the phone's services. */
export class AuthentificationRedirect extends Injectable('config') implements SignInHandler {
  login(): void {
    this.leaveFor(`/login?next=${encodeURIComponent(location.href)}`)
  }

  logout(): void {
    this.leaveFor('/logout')
  }

  signup(): void {
    this.leaveFor(`/signup?next=${encodeURIComponent(location.href)}`)
  }

  private leaveFor(path: string): void {
    location.assign(`${location.protocol}//${this.config.server_name ?? location.host}${path}`)
  }
}
