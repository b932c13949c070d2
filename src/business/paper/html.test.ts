/*
 * Checks the conversion of HTML into blocks by writing each result as a short string and comparing
 * it with the expected list. The table covers lists, places, colours, nested styles and markup
 * left unclosed; a last case covers extreme depth.
 */
import { expect, it } from 'vitest'
import { bloquesDesdeHtml } from './html'

/**
 * Keyed by marcado turned into a string; it is used only where an item has no number.
 */
const MARCAS: Record<string, string> = { undefined: '·', true: 'x', false: 'o' }

/** As short as a table of cases needs it: "1.a b*" is item 1 with "a " and a bold "b". */
const resumen = (html: string) =>
  bloquesDesdeHtml(html).map(bloque => {
    if (bloque.tipo === 'imagen') return `[${bloque.src}]`
    const marca = bloque.tipo === 'lista' ? `${bloque.numero ?? MARCAS[`${bloque.marcado}`]}.` : ''
    const nivel = bloque.tipo === 'titulo' ? `h${bloque.nivel} ` : ''
    const texto = bloque.fragmentos.map(
      f => `${f.texto}${f.negrita ? '*' : ''}${f.cursiva ? '/' : ''}${f.tachado ? '-' : ''}${f.color ?? ''}`,
    )
    // The indent shows only together with an alignment other than left.
    const lugar = bloque.alineacion === 'left' ? '' : ` ${bloque.alineacion}+${bloque.sangria}`
    return nivel + marca + texto.join('|') + lugar
  })

it.each([
  ['', []],
  ['  plain &amp; simple ', ['plain &amp; simple']],
  ['<p>a <b>b</b></p>', ['a |b*']],
  ['<ol><li>a</li><li>b</li></ol><ul><li>c</li></ul>', ['1.a', '2.b', '·.c']],
  ['<ol><li>a<ul><li>b</li></ul>c</li></ol>', ['1.a', '·.b', '1.c']],
  ['<ul><li><p>a</p></li></ul>', ['·.a']],
  ['<ul><li data-checked="true">a</li><li data-checked="false">b</li></ul>', ['x.a', 'o.b']],
  ['<p class="ql-align-center ql-indent-2">a</p>', ['a center+2']],
  ['<p style="text-align: RIGHT">a</p>', ['a right+0']],
  ['<span style="color: rgb(300, 0, 12)">a</span>', ['a#FF000C']],
  ['<span style="color:#abc">a</span><span style="background-color:#abc">b</span>', ['a#AABBCC|b']],
  ['<span style="color:#abcd">a</span>', ['a']],
  [
    '<span style="color:Red">a</span><font color="blue">b</font><b style="color:windowtext">c</b>',
    ['a#FF0000|b#0000FF|c*'],
  ],
  ['<i style="font-weight:700">a<s>b</s></i>', ['a*/|b*/-']],
  ['<h2>t</h2><script>x</script><p></p><p>a<br>b</p>z', ['h2 t', 'a|\n|b', 'z']],
  ['<div>x<p>a</p><img src=" f.png "></div>', ['x', 'a', '[f.png]']],
  ['<p>roto <b>sin cerrar', ['roto |sin cerrar*']],
])('reads %s', (html, bloques) => {
  expect(resumen(html)).toEqual(bloques)
})

// Past the depth limit the remaining element is read as text alone, which is why the bold of b is
// gone from the expected result. Recursing through all 20,000 levels could exhaust the call stack.
it('reads what is nested deeper than anybody writes', () => {
  expect(resumen(`${'<div>'.repeat(20_000)}a <b>b</b>`)).toEqual(['a b'])
})
