/*
 * Checks the way from a document to HTML and back, and what the reader makes of HTML from
 * elsewhere. The first table gives pairs of document and HTML, each of which is written, read and
 * written again. The second feeds in foreign texts and compares the documents that come out. The
 * last test covers the exchange of pictures that are embedded in the text, on plain strings and
 * without an editor.
 */
import { expect, test } from 'vitest'
import { cambiarImagenes } from './cambiarImagenes'
import type { Documento } from './Documento'
import { documentoAHtml } from './documentoAHtml'
import { htmlADocumento } from './htmlADocumento'

/**
 * Text and line break are separate pieces, and the format sits on the break, since it belongs to
 * the line and not to its letters.
 */
const linea = (texto: string, attributes?: object) =>
  [{ insert: texto }, { insert: '\n', attributes }] as Documento

// Each row holds a name, the document and its exact HTML. The row with two kinds of lists jumps
// from indent 1 to 3: that makes only one more list, and the class ql-indent-3 keeps the real
// depth.
test.each<[string, Documento, string]>([
  ['an empty line', [{ insert: '\n' }], '<p><br/></p>'],
  ['plain lines', [{ insert: 'uno\ndos\n' }], '<p>uno<br/>dos</p>'],
  ['empty lines between and behind', [{ insert: 'uno\n\ndos\n\n' }], '<p>uno<br/><br/>dos<br/><br/></p>'],
  ['signs of HTML', [{ insert: "1/2\" < 3 & 'x'\n" }], '<p>1&#47;2&quot; &lt; 3 &amp; &#39;x&#39;</p>'],
  [
    'a centred heading',
    linea('Título', { header: 2, align: 'center' }),
    '<h2 class="ql-align-center">Título</h2>',
  ],
  [
    'formats inside each other',
    [
      { insert: 'liga', attributes: { bold: true, italic: true, link: 'https://a.mx/b' } },
      { insert: ' y ' },
      { insert: 'rojo', attributes: { color: '#f00' } },
      { insert: '\n' },
    ],
    '<p><a href="https://a.mx/b" target="_blank"><strong><em>liga</em></strong></a> y <span style="color:#f00">rojo</span></p>',
  ],
  [
    'a list in a list',
    [
      ...linea('a', { list: 'bullet' }),
      ...linea('b', { list: 'ordered', indent: 1 }),
      ...linea('c', { list: 'bullet' }),
    ],
    '<ul><li>a<ol><li class="ql-indent-1">b</li></ol></li><li>c</li></ul>',
  ],
  [
    'an indented line behind a list',
    [...linea('a', { list: 'bullet' }), ...linea('b', { indent: 1 })],
    '<ul><li>a</li></ul><p class="ql-indent-1">b</p>',
  ],
  [
    'two kinds of lists within an item, one of them further in',
    [
      ...linea('a', { list: 'ordered' }),
      ...linea('b', { list: 'bullet', indent: 1 }),
      ...linea('c', { list: 'ordered', indent: 1 }),
      ...linea('d', { list: 'bullet', indent: 3 }),
    ],
    '<ol><li>a<ul><li class="ql-indent-1">b</li></ul><ol><li class="ql-indent-1">c<ul><li class="ql-indent-3">d</li></ul></li></ol></li></ol>',
  ],
  [
    'things to tick',
    [...linea('ya', { list: 'checked' }), ...linea('no', { list: 'unchecked' })],
    '<ul><li data-checked="true">ya</li><li data-checked="false">no</li></ul>',
  ],
  [
    'quotation and picture',
    [
      ...linea('dijo', { blockquote: true }),
      { insert: { image: 'https://a.mx/f.png' }, attributes: { width: '80' } },
      { insert: '\n' },
    ],
    '<blockquote>dijo</blockquote><p><img class="ql-image" src="https://a.mx/f.png" width="80"/></p>',
  ],
  [
    'a video',
    [{ insert: 'Mira ' }, { insert: { video: 'https://videos.mx/v?id=1' } }, { insert: '\n' }],
    '<p>Mira <iframe class="ql-video" frameborder="0" allowfullscreen="true" src="https://videos.mx/v?id=1"></iframe></p>',
  ],
])('%s: as HTML, and back the same', (_, documento, html) => {
  expect(documentoAHtml(documento)).toBe(html)
  // HTML is compared here, not the documents, because reading joins neighbours: 'uno' and a
  // separate line break come back as one piece.
  expect(documentoAHtml(htmlADocumento(html))).toBe(html)
})

// In the spreadsheet row each cell is followed by a blank, and the one behind the last cell goes
// when its line ends, hence 'A B' and not 'A B '.
test.each([
  ['a bare text', 'Cámara 5 < 6', [{ insert: 'Cámara 5 < 6\n' }]],
  ['nothing', undefined, [{ insert: '\n' }]],
  [
    'a text processor',
    `<html><head><style>p{}</style></head><body><p class="MsoNormal" style="text-align:right"><b>Uno</b>
      <o:p></o:p></p><p>dos<span style="font-weight:700">tres</span></p></body></html>`,
    [
      { insert: 'Uno', attributes: { bold: true } },
      { insert: '\n', attributes: { align: 'right' } },
      { insert: 'dos' },
      { insert: 'tres', attributes: { bold: true } },
      { insert: '\n' },
    ],
  ],
  [
    'a <b> that says that it is none',
    '<b style="font-weight:normal"><p>Uno <span style="font-weight:700">dos</span></p></b>',
    [{ insert: 'Uno ' }, { insert: 'dos', attributes: { bold: true } }, { insert: '\n' }],
  ],
  [
    'a spreadsheet',
    '<table><tr><td>A</td><td>B</td></tr><tr><td>1</td><td>2</td></tr></table>',
    [{ insert: 'A B\n1 2\n' }],
  ],
  [
    'what would run',
    `<p onclick="x()">a<script>alert(1)</script><a href="javascript:x()">b</a><img src="file:///etc/passwd" onerror="x()"><img src="media/productos/../../llave">
      <iframe src="https://x"></iframe></p>`,
    [{ insert: 'ab\n' }],
  ],
])('reads %s', (_, html, documento) => {
  // toEqual passes over keys whose value is undefined, so a format that was switched off counts as
  // absent.
  expect(htmlADocumento(html)).toEqual(documento)
})

test.each(['"', "'"])(
  'a picture within the text is kept apart, also one written by hand with %s',
  async comilla => {
    // The second src="data:" is ordinary text behind the tag. It names no base64 picture, so it
    // has to come out untouched.
    const html = `<p><img src=${comilla}data:image/png;base64,QUJD${comilla}> src="data:"</p>`
    const vistos: string[] = []
    const otro = await cambiarImagenes(html, async bytes => {
      vistos.push(new TextDecoder().decode(bytes))
      return 'media/a.png'
    })
    // The list of seen bytes also proves that the callback ran once, for the real picture alone.
    expect([vistos, otro]).toEqual([['ABC'], `<p><img src=${comilla}media/a.png${comilla}> src="data:"</p>`])
  },
)
