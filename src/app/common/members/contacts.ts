/** As mail programs write them: Otto Maier <otto@example.com>, "Maier, Otto" <otto@example.com>. */
const namedAddress = /(?:"[^"]*"\s*|'[^'<>]*'\s*|(?<![^\s,;>])[^,;<>"\n@]*)<([^\s<>]+@[^\s<>]+)>/g

/** Between semicolons, a name may have a comma: Maier, Otto <otto@example.com>; Blum, Teresa <teresa@example.com>. */
const surnameFirst = /(?<![^\s,;>])[^\s,;<>"@][^,;<>"\n@]*,(?=[^,;<>"\n@]+<)/g
const hasSurnamesFirst = (text: string) => /;[^,;<>"@]+,[^,;<>"@]+</.test(text)

const link = /\bmailto:([^\s?<>]+)(\?[^\s<>]*)?/gi

/** Who is named in a text: e-mail addresses and usernames, separated in whatever way they were copied. */
export function contactsIn(text: string): string[] {
  const contacts = (hasSurnamesFirst(text) ? text.replace(surnameFirst, '') : text)
    .replace(link, '$1')
    .replace(namedAddress, ' $1 ')
    .split(/[\s,;]+/)
  return [...new Set(contacts)].filter(Boolean)
}

/** What was meant as an address and is none. */
export const mistypedIn = (text: string): string | undefined =>
  contactsIn(text).find((contact) => contact.includes('@') && !/^[^@<>]+@[^@<>]+\.[^@.<>]+$/.test(contact))
