const valueAt = (root: unknown, path: string): unknown =>
  path
    .split('.')
    .reduce(
      (value, key) =>
        value && typeof value === 'object' && Object.hasOwn(value, key)
          ? (value as Record<string, unknown>)[key]
          : undefined,
      root,
    )

/** Fills "{{attr.name}}" from the options. The template is the server's, so nothing in it is ever run. */
export const automationTitle = (template: string, options: object): string =>
  template.replace(/\{\{(.*?)\}\}/g, (_all, path: string) => {
    const value = valueAt(options, path.trim()) ?? ''
    return typeof value === 'string' ? value : JSON.stringify(value)
  })
