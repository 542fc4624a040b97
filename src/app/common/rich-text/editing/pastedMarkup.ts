const headings = ':is(h1, h2, h3, h4, h5, h6)'

/** Browsers write the computed weight into what they copy. Headings are bold without it. */
function unbolden(root: ParentNode): void {
  for (const element of root.querySelectorAll<HTMLElement>(`${headings}, ${headings} *`))
    element.style.removeProperty('font-weight')
}

/** Code editors make a line an element, or a line break. */
function joinCodeLines(root: ParentNode): void {
  for (const end of root.querySelectorAll('pre br')) end.replaceWith('\n')
  for (const block of root.querySelectorAll('div')) {
    const lines = [...block.childNodes]
    const isCode =
      block.style.whiteSpace === 'pre' && lines.every(({ nodeName }) => /^(DIV|BR)$/.test(nodeName))
    if (!isCode || lines.length < 2) continue
    const code = document.createElement('pre')
    code.textContent = lines.map(({ textContent }) => textContent!.replaceAll('\u00a0', ' ')).join('\n')
    block.replaceWith(code)
  }
  // A line break that only ends the last line would be another line in the editor.
  for (const code of root.querySelectorAll('pre')) {
    let last: Node = code
    while (last.lastChild) last = last.lastChild
    last.textContent = last.textContent!.replace(/\n$/, '')
  }
}

/** What the application shows is copied, too: a comment out of its stream, with names and cards as they are typed. */
function readShownTexts(root: ParentNode): void {
  for (const frame of root.querySelectorAll(':is(ol, ul, li):has(.markdown-text)'))
    frame.replaceWith(...frame.childNodes)
  for (const link of root.querySelectorAll('a.card-ref')) link.replaceWith(link.textContent)
  for (const name of root.querySelectorAll('em')) {
    const username = /^@([\w.-]+)$/.exec(name.textContent)?.[1]
    if (!username) continue
    const mention = document.createElement('span')
    mention.setAttribute('mention-username', username)
    mention.textContent = name.textContent
    name.replaceWith(mention)
  }
}

/** Word processors write each item as a paragraph that begins with its sign and says how deep it stands. */
function joinListItems(root: ParentNode): void {
  let lists: { list: HTMLElement; level: number }[] = []
  for (const line of root.querySelectorAll('p[style*="mso-list:"]')) {
    const level = Number(/mso-list:[^;]*level(\d)/.exec(line.getAttribute('style')!)?.[1])
    const sign = line.querySelector('[style*="mso-list:"]')
    if (!level || !sign) continue
    const number = /^\s*(\w+)[.)]/.exec(sign.textContent)?.[1]
    const name = number ? 'OL' : 'UL'
    if (line.previousElementSibling !== lists[0]?.list) lists = []
    lists = lists.filter(
      (open) => open.level < level || (open.level === level && open.list.nodeName === name),
    )
    if (lists.at(-1)?.level !== level) {
      const list = document.createElement(name)
      if (Number(number)) list.setAttribute('start', number!)
      const item = lists.at(-1)?.list.lastElementChild
      if (item) item.append(list)
      else line.before(list)
      lists.push({ list, level })
    }
    sign.remove()
    const item = document.createElement('li')
    item.append(...line.childNodes)
    lists.at(-1)!.list.append(item)
    line.remove()
  }
}

/** Gives each cell a place of its own, also under and beside those that span several. */
function fillSpans({ rows }: HTMLTableElement): void {
  for (const row of rows) {
    for (const { cellIndex, colSpan, rowSpan } of row.cells) {
      for (let n = 1; n < colSpan; n++) row.insertCell(cellIndex + 1).rowSpan = rowSpan
      for (let n = row.rowIndex + 1; n < row.rowIndex + rowSpan && n < rows.length; n++)
        rows[n].insertCell(Math.min(cellIndex, rows[n].cells.length))
    }
  }
}

/** The editor has no tables, but the saved text shows those that are written in Markdown. */
function writeTables(root: ParentNode): void {
  // The line breaks between cells and rows would count as text beside them.
  for (const part of root.querySelectorAll('table, thead, tbody, tfoot, tr'))
    for (const child of [...part.childNodes]) if (child.nodeType === Node.TEXT_NODE) child.remove()
  for (const table of root.querySelectorAll('table')) {
    if (table.rows.length < 2 || table.querySelector('table, ul, ol, pre, blockquote')) continue
    fillSpans(table)
    const width = Math.max(...Array.from(table.rows, ({ cells }) => cells.length))
    if (width < 2) continue
    for (const block of table.querySelectorAll(`:is(td, th) :is(p, div, br, ${headings})`))
      block.replaceWith(' ', ...block.childNodes)
    const lines = Array.from(table.rows, ({ cells }) => {
      const texts = Array.from({ length: width }, (_, x) => cells[x]?.innerHTML.replaceAll('|', '\\|') ?? '')
      return `| ${texts.join(' | ')} |`
    })
    const [head, ...others] = lines
    table.outerHTML = `<p>${[head, `|${' - |'.repeat(width)}`, ...others].join('<br>')}</p>`
  }
}

const struck = ':is(s, strike, del, [style*="line-through"])'

/** Nor has it these, which Markdown writes as signs. */
function writeSigns(root: ParentNode): void {
  for (const element of root.querySelectorAll(`${struck}:not(${struck} *)`)) {
    element.prepend('~~')
    element.append('~~')
  }
  for (const box of root.querySelectorAll<HTMLInputElement>('li input[type="checkbox"]'))
    box.replaceWith(box.checked ? '[x] ' : '[ ] ')
}

/** Markup from elsewhere, with what the editor's own reader would lose. */
export function readablePaste(html: string): string {
  // Nothing in a template loads or runs.
  const template = Object.assign(document.createElement('template'), { innerHTML: html })
  const changes = [unbolden, joinCodeLines, joinListItems, readShownTexts, writeSigns, writeTables]
  for (const change of changes) change(template.content)
  // Beside blocks, the reader drops the blanks between loose pieces of text, unless something is around them all.
  return `<div>${template.innerHTML}</div>`
}
