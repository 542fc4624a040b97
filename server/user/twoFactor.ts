/*
 * Makes second-factor secrets and checks the six-digit codes derived from them and the current
 * time. isCode asks codeAt for the periods around now, and codeAt turns the secret's letters back
 * into bytes to key a hash. passesSecondFactor tries such a code first and the recovery password
 * after it.
 */
import { createHmac, randomInt } from 'node:crypto'
import type { StoredUser } from '../db.ts'
import { matchesHash } from '../sessions.ts'

const letters = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567'

export const newSecret = (): string =>
  Array.from({ length: 32 }, () => letters[randomInt(letters.length)]).join('')

export const otpauthUrl = (email: string, secret: string): string =>
  `otpauth://totp/Morvane:${encodeURIComponent(email)}?secret=${secret}&issuer=Morvane`

function bytesOf(secret: string): Buffer {
  // Each letter stands for five bits, so 32 letters give 160 bits, or 20 bytes; leftover bits
  // short of a full byte are dropped.
  const bits = [...secret].map((letter) => letters.indexOf(letter).toString(2).padStart(5, '0')).join('')
  return Buffer.from((bits.match(/.{8}/g) ?? []).map((byte) => parseInt(byte, 2)))
}

/** The code that an authenticator application shows in a 30-second period. */
export function codeAt(secret: string, period: number): string {
  const counter = Buffer.alloc(8)
  counter.writeBigUInt64BE(BigInt(period))
  const hash = createHmac('sha1', bytesOf(secret)).update(counter).digest()
  // The low four bits give 0 to 15, so the four bytes read from there stay within the 20-byte
  // digest.
  const offset = hash[hash.length - 1] & 15
  return String((hash.readUInt32BE(offset) & 0x7fffffff) % 1_000_000).padStart(6, '0')
}

/** Clocks may differ by half a minute. */
export function isCode(secret: string, code: string): boolean {
  const period = Math.floor(Date.now() / 30_000)
  return [period - 1, period, period + 1].some((near) => codeAt(secret, near) === code.replace(/\s/g, ''))
}

/** For signing in. The recovery password is used up by it. */
export function passesSecondFactor(user: StoredUser, code: string): boolean {
  if (!user.two_factor_secret || isCode(user.two_factor_secret, code)) return true
  if (!matchesHash(user.two_factor_recovery, code.trim())) return false
  delete user.two_factor_recovery
  return true
}
