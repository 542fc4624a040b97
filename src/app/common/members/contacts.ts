/** Who is named in a text: e-mail addresses and usernames, separated in whatever way they were copied. */
export const contactsIn = (text: string): string[] => text.split(/[\s,;]+/).filter(Boolean)

/** What was meant as an address and is none. */
export const mistypedIn = (text: string): string | undefined =>
  contactsIn(text).find((contact) => contact.includes('@') && !/^[^@<>]+@[^@<>]+\.[^@.<>]+$/.test(contact))
