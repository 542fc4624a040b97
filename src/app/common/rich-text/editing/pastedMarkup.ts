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
  for (const change of [unbolden, joinCodeLines, writeSigns, writeTables]) change(template.content)
  // Beside blocks, the reader drops the blanks between loose pieces of text, unless something is around them all.
  return `<div>${template.innerHTML}</div>`
}
