import { ctr } from '@noble/ciphers/aes.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, hexToBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'

declare module '@/app/registry' {
  interface Services {
    encryptionService: Encryption
  }
}

// Stored values can be read with this counter alone: it never changes.
const initialCounter = new Uint8Array(16)
initialCounter[15] = 1

/**
 * Field values that only those who know their password can read; the server never sees more than the
 * encrypted text. The browser's own ciphers are missing on plain http pages.
 */
export class Encryption extends Injectable('swalService') {
  passwordToKey(password: string): Uint8Array {
    return sha256(utf8ToBytes(password))
  }

  encrypt(value: string, password: string): string {
    return bytesToHex(ctr(this.passwordToKey(password), initialCounter).encrypt(utf8ToBytes(value)))
  }

  /** With a wrong password the answer is unreadable text. */
  decrypt(encrypted: string, password: string): string {
    return this.decode(encrypted, password)
  }

  /** An empty password counts as cancelling. */
  askPassword(
    callback: (password: string) => void,
    cancelled?: () => void,
    inputValidator?: (password: string) => Promise<unknown>,
  ): void {
    const title = _('Enter your password')
    this.swalService.input(title, null, { input: 'password', inputValidator }).then(
      (password) => (password ? callback(password) : cancelled?.()),
      () => cancelled?.(),
    )
  }

  askPasswordAndEncrypt(value: string, callback: (encrypted: string) => void, cancelled?: () => void): void {
    this.askPassword((password) => callback(this.encrypt(value, password)), cancelled)
  }

  /** Asks until the password fits, as far as that can be told. */
  askPasswordAndDecrypt(
    encrypted: string,
    callback: (value: string, password: string) => void,
    cancelled?: () => void,
  ): void {
    this.askPassword(
      (password) => callback(this.decrypt(encrypted, password), password),
      cancelled,
      (password) =>
        !password || this.fits(encrypted, password)
          ? Promise.resolve()
          : Promise.reject(new Error(_('Wrong password'))),
    )
  }

  /** A wrong password rarely gives valid text, unless the value is very short. */
  private fits(encrypted: string, password: string): boolean {
    try {
      this.decode(encrypted, password, true)
      return true
    } catch {
      return false
    }
  }

  private decode(encrypted: string, password: string, fatal = false): string {
    const bytes = ctr(this.passwordToKey(password), initialCounter).decrypt(hexToBytes(encrypted))
    return new TextDecoder('utf-8', { fatal, ignoreBOM: true }).decode(bytes)
  }
}
