/** As mail programs write them: Otto Maier <otto@example.com>, "Maier, Otto" <otto@example.com>. */
const namedAddress = /(?:"[^"]*"\s*|(?<![^\s,;>])[^,;<>"\n@]*)<([^\s<>]+@[^\s<>]+)>/g

/** Who is named in a text: e-mail addresses and usernames, separated in whatever way they were copied. */
export const contactsIn = (text: string): string[] =>
  text
    .replace(namedAddress, ' $1 ')
    .split(/[\s,;]+/)
    .filter(Boolean)

/** What was meant as an address and is none. */
export const mistypedIn = (text: string): string | undefined =>
  contactsIn(text).find((contact) => contact.includes('@') && !/^[^@<>]+@[^@<>]+\.[^@.<>]+$/.test(contact))
