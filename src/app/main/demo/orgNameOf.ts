import { _ } from '@/app/common/translation'

/** As in "acme.co.uk". */
const countrySuffix = /\.(ac|co|com|edu|gov|net|org)\.[a-z]{2}$/i

/** The company of an e-mail address; who writes from a public mailbox gets a team in their own name. */
export function orgNameOf(email: string): string {
  const [name, domain] = email.split('@')
  const labels = domain.split('.')
  const company = labels.at(countrySuffix.test(domain) ? -3 : -2) ?? domain
  return /^(gmail|hotmail)$/i.test(company) ? _("{name}'s team", { name }) : company
}
