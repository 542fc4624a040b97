/**
 * Builds the complete HTML documents that the server's own pages send, with style and logo inlined
 * so that neither needs another request. `page` escapes the title but inserts the body as it
 * stands, so callers run outside text through `escapeHtml` while they assemble it. That function
 * covers both kinds of quotes, which makes its result fit for quoted attributes as well as text.
 * It replaces in a single pass, so the ampersands it writes are not escaped again: `<b>` becomes
 * `&lt;b&gt;`.
 */
export const escapeHtml = (text: string): string =>
  text.replace(
    /[&<>"']/g,
    (sign) => ({ '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' })[sign] ?? sign,
  )

/**
 * Shared by all pages built with `page`. The class names are a contract with the markup in the
 * other page modules: `person` styles the sample accounts, `problem` the error line and `aside`
 * the closing links.
 */
const styles = `
  :root { color-scheme: light; font: 16px/1.5 system-ui, sans-serif; color: #24303f; background: #eef2f6 }
  * { box-sizing: border-box }
  body { margin: 0; min-height: 100vh; display: grid; place-items: center; padding: 24px 16px }
  main { width: min(100%, 26rem); background: #fff; border-radius: 14px; padding: 32px 28px;
    box-shadow: 0 1px 2px #1b2b4014, 0 12px 32px #1b2b401a }
  .brand { display: flex; align-items: center; gap: 10px; font-weight: 650; font-size: 1.1rem; margin-bottom: 20px }
  .brand svg { width: 28px; height: 28px }
  h1 { font-size: 1.45rem; line-height: 1.25; margin: 0 0 18px }
  h2 { font-size: .85rem; font-weight: 600; color: #5b6a7c; margin: 28px 0 8px }
  label { display: block; font-size: .875rem; font-weight: 550; margin-top: 14px }
  input { width: 100%; height: 44px; margin-top: 4px; padding: 0 12px; font: inherit; font-weight: 400; border: 1px solid #b9c4d0;
    border-radius: 8px; background: #fff }
  button, .button { font: inherit; cursor: pointer; border-radius: 8px }
  .primary { width: 100%; height: 46px; margin-top: 20px; border: 0; background: #1f6f8b; color: #fff; font-weight: 600 }
  .primary:hover { background: #195a71 }
  :is(input, button, a):focus-visible { outline: 3px solid #7cc4dc; outline-offset: 1px }
  ul { list-style: none; margin: 0 -8px; padding: 0; max-height: 17rem; overflow: auto }
  .person { display: flex; gap: 12px; align-items: center; width: 100%; min-height: 52px; padding: 6px 8px;
    border: 0; background: none; text-align: left }
  .person:hover { background: #eef4f7 }
  .person img { width: 36px; height: 36px; border-radius: 50%; flex: none }
  .person small { display: block; color: #5b6a7c; line-height: 1.3 }
  .problem { background: #fdecea; color: #8c2318; border-radius: 8px; padding: 10px 12px; margin: 0 0 6px }
  .aside { color: #5b6a7c; font-size: .9rem; margin: 20px 0 0; text-align: center }
  a { color: #1f6f8b }
`

/**
 * Hidden from screen readers, since the name stands beside it as text.
 */
const logo = `<svg viewBox="0 0 28 28" aria-hidden="true"><rect width="28" height="28" rx="7" fill="#1f6f8b"/>
  <path d="M6 20V9l8 7 8-7v11" fill="none" stroke="#fff" stroke-width="3" stroke-linejoin="round" stroke-linecap="round"/></svg>`

/** A page of the server itself. `body` is markup: escape what comes from outside. */
export const page = (title: string, body: string): string => `<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8">
    <meta name="viewport" content="width=device-width">
    <title>${escapeHtml(title)} · Morvane</title>
    <style>${styles}</style>
  </head>
  <body><main><div class="brand">${logo} Morvane</div>${body}</main></body>
</html>`
