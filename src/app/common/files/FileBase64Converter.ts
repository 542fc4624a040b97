declare module '@/app/registry' {
  interface Services {
    FileBase64Converter: typeof FileBase64Converter
  }
}

function readAsDataUrl(file: Blob): Promise<string> {
  const reader = new FileReader()
  return new Promise((resolve, reject) => {
    reader.onload = () => resolve(reader.result as string)
    reader.onerror = () => reject(reader.error!)
    reader.readAsDataURL(file)
  })
}

async function convertIn(values: Record<string, unknown>): Promise<void> {
  await Promise.all(
    Object.entries(values).map(async ([key, value]) => {
      if (value instanceof File) values[key] = [value.name, await readAsDataUrl(value)]
      else if (value && typeof value === 'object') await convertIn(value as Record<string, unknown>)
    }),
  )
}

/** Puts picked files into requests that travel as JSON. A file that can't be read rejects the promise. */
export const FileBase64Converter = {
  async convert(file: Blob, callback?: (url: string) => void): Promise<string> {
    const url = await readAsDataUrl(file)
    callback?.(url)
    return url
  },

  /** Replaces every file in a record or list, at any depth and in place, by its name and its content. */
  async convertMany<T extends object>(values: T, callback?: (converted: T) => void): Promise<T> {
    await convertIn(values as Record<string, unknown>)
    callback?.(values)
    return values
  },
}
