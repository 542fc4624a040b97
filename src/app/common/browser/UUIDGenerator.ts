declare module '@/app/registry' {
  interface Services {
    UUIDGenerator: typeof UUIDGenerator
  }
}

export const UUIDGenerator = {
  /** 32 random digits. The browser's own function is missing on plain http pages. */
  uuid4(): string {
    const digits = Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) =>
      byte.toString(16).padStart(2, '0'),
    )
    return digits.join('').replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')
  },
}
