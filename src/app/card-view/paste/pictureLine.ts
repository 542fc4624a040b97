const percentEncoded = (sign: string) =>
  /[()]/.test(sign) ? `%${sign.charCodeAt(0).toString(16)}` : encodeURI(sign)

/** A picture in Markdown, whatever its name and address hold. */
export const pictureLine = ({ name, url }: { name: string; url: string }): string =>
  `![${name.replace(/[\\[\]]/g, '\\$&')}](${url.replace(/[\s()<>]/g, percentEncoded)})`
