import { beforeAll, describe, expect, it } from 'vitest'
import { replaceService } from '@/app/registry'
import { textFormatter } from './textFormatter'

const html = (text: string, references?: boolean) => textFormatter.convertMarkdownToHTML(text, references)

beforeAll(() => replaceService('baseUrl', { absolute: (url) => `https://morvane.test${url}` }))

it('draws the Markdown that texts are written in', () => {
  expect(html('one\ntwo')).toBe('<p>one<br>\ntwo</p>\n')
  expect(html('|a|\n|-|\n|b|')).toContain('<td>b</td>')
  expect(html('- [ ] open\n- [x] done')).toMatch(
    /<li><input type="checkbox" disabled="">open<.*checked="">done/s,
  )
  expect(html('see www.example.org/a, readme.md')).toBe(
    '<p>see <a target="_blank" href="http://www.example.org/a" rel="noopener">www.example.org/a</a>, readme.md</p>\n',
  )
  // Backslashes before punctuation go from both the address and its shown text; brackets are then
  // percent-encoded in the address alone.
  expect(html('https://e.org/\\_a\\_/?tag\\[\\]=b')).toContain(
    'href="https://e.org/_a_/?tag%5B%5D=b" rel="noopener">https://e.org/_a_/?tag[]=b</a>',
  )
  expect(html('![plan](/files/1.png)')).toContain('src="https://morvane.test/files/1.png"')
})

it('shows markup as its characters, and no link but those that may be opened', () => {
  expect(html('<b onclick="x()">bold</b>')).toBe('<p>&lt;b onclick=&quot;x()&quot;&gt;bold&lt;/b&gt;</p>\n')
  for (const address of [
    'javascript:alert(1)',
    'JaVaScRiPt&colon;alert(1)',
    'java&#10;script:alert(1)',
    'vbscript:x',
    'data:text/html,x',
    'intent:x',
  ]) {
    // Each address is tried as a link, an image and an autolink. The address is passed as the
    // message, to tell which one failed.
    expect(html(`[a](${address}) ![b](${address}) <${address}>`), address).not.toMatch(/<(a|img)/)
  }
})

describe('references', () => {
  const ref = (number: number) => `<a href="" class="card-ref" rel="${number}">#${number}</a>`
  // A number counts only before a blank or the end of its run of text, so "#12." stays while "#7"
  // between bold tags is found. A name needs two signs, small letters and no letter before the
  // "@", and leaves a final dot outside. Code is searched too, but neither links nor the
  // description of an image.
  it.each([
    ['see #12 now', `see ${ref(12)} now`],
    ['#12', ref(12)],
    ['\\#12', ref(12)],
    ['#12. a#12 #12a', '#12. a#12 #12a'],
    ['**#7**', `<strong>${ref(7)}</strong>`],
    ['@jane.doe.', '<em>@jane.doe</em>.'],
    ['@Jane @j me@home', '@Jane @j me@home'],
    ['`@ada`', '<code><em>@ada</em></code>'],
    [
      'https://e.org/@user/',
      '<a target="_blank" href="https://e.org/@user/" rel="noopener">https://e.org/@user/</a>',
    ],
    ['![see #12 here](https://e.org/a.png)', '<img src="https://e.org/a.png" alt="see #12 here">'],
  ])('%s', (text, expected) => {
    expect(html(text, true)).toBe(`<p>${expected}</p>\n`)
  })
})

// Paragraphs end in "\r\n", headings and list items in "\n". Struck text goes with its contents,
// but the blank before it stays, hence "d \ne".
it.each([
  ['', ''],
  ['a **b** `c` [d](https://e.org) ~~gone~~\ne', 'a b c d \ne\r\n'],
  ['- one\n- [x] two', 'one\ntwo\n'],
  ['# Title\n\n> quote', 'Title\nquote\r\n'],
  ['|a|\n|-|\n|b|\n\n```\ncode\n```\n\n![x](y)', '--Table----Code----Image--\r\n'],
  ['&#60;b> & &lt;i>', '<b> & <i>\r\n'],
])('writes %j without markup', (text, expected) => {
  expect(textFormatter.convertMarkdownToPlainText(text)).toBe(expected)
})
