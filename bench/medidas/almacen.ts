/*
 * Times the warehouse's reports and the reading of an invoice in one page of the real host. Each
 * report is opened from the home page by its hash and timed by the page's own clock until it is no
 * longer busy; the slowest four reach the table. Then an XML invoice made from the shop's own
 * articles goes through the file chooser, timed until the review dialog shows.
 */
import { ir } from '../../e2e/vender'
import { CIFRAS_DEL_DIA } from '../CIFRAS_DEL_DIA'
import type { TiendaGenerada } from '../generarTienda'
import { type Medida, ms } from '../Medida'

const REPORTES = [
  ...(['inventario', 'valorizado', 'bajo_stock', 'sin_existencia', 'ventas', 'utilidad'] as const),
  ...(['mas_vendidos', 'sin_movimiento', 'ingresos', 'hoja_conteo', 'a_fecha', 'rotacion'] as const),
  'historial_precios',
] as const
/**
 * Ten minutes. A report that is still busy then ends with the time it has taken so far, and the
 * others follow.
 */
const MS_PARA_LLENAR = 600_000
const LINEAS = 300

/** Of a supplier who has never sent one: he has codes and words of his own for what the shop sells. */
function factura({ articulos }: TiendaGenerada): string {
  // Every 149th article, so the lines are spread over the catalogue. The last is number 299 × 149
  // = 44,551, which needs a shop of at least 44,552 articles.
  const conceptos = Array.from({ length: LINEAS }, (_, i) => {
    const { nombre, precioCompra, codigoBarras } = articulos[i * 149]!
    // Each third line has the article's real barcode, the others a code the shop doesn't know.
    const codigo = i % 3 ? `PROV-${i}` : codigoBarras
    const palabras = i % 2 ? nombre : nombre.split(' ').slice(0, -1).join(' ')
    // These characters would break the XML inside an attribute.
    return `<cfdi:Concepto ClaveProdServ="50192100" NoIdentificacion="${codigo}" Cantidad="2" ClaveUnidad="H87" Descripcion="${palabras.replace(/[&<"]/g, ' ')}" ValorUnitario="${precioCompra}" Importe="${2 * precioCompra}"/>`
  })
  return `<cfdi:Comprobante xmlns:cfdi="http://www.sat.gob.mx/cfd/4" Version="4.0" Folio="9" Fecha="2026-01-05T10:20:00" Total="1" TipoDeComprobante="I"><cfdi:Emisor Rfc="DNO010101AA1" Nombre="DEL NORTE"/><cfdi:Conceptos>${conceptos.join('')}</cfdi:Conceptos></cfdi:Comprobante>`
}

/** The warehouse's reports one after the other, and an invoice on its way into a receipt. */
export default (async ({ datos, host, navegador }) => {
  const { direccion } = await host()
  const contexto = await navegador.newContext({ viewport: { width: 1280, height: 800 } })
  const pagina = await contexto.newPage()
  await pagina.goto(direccion)
  // Waits for the day's figures, so that the work of starting up isn't counted with the first
  // report.
  await pagina.getByRole('button', { name: CIFRAS_DEL_DIA }).waitFor({ timeout: 120_000 })
  const abrir = (clave: string) => {
    const lugar = { hash: `#/almacen/reportes?reporte=${clave}`, paciencia: MS_PARA_LLENAR }
    // The loop runs inside the page, so the trips between test and browser don't count.
    return pagina.evaluate(async ({ hash, paciencia }) => {
      // A frame's callback runs before it is painted; the timeout after it lets the painting go
      // first.
      const dibujado = () => new Promise(listo => requestAnimationFrame(() => setTimeout(listo)))
      // By way of the home page, because assigning the hash that is already there would change
      // nothing.
      location.assign('#/')
      while (!document.querySelector('[data-lugar]')) await dibujado()
      const inicio = performance.now()
      location.assign(hash)
      // One frame passes before the first look, which gives the program time to react to the new
      // hash.
      do await dibujado()
      while (!document.querySelector('[aria-busy=false]') && performance.now() - inicio < paciencia)
      return performance.now() - inicio
    }, lugar)
  }
  // Ends once all that was ever sold has been added up, as at any time but a shop's first minutes.
  await abrir('sin_movimiento')
  const reportes: [string, number][] = []
  // One at a time, so that no report takes the processor from another.
  for (const clave of REPORTES) reportes.push([clave, await abrir(clave)])
  reportes.sort((uno, otro) => otro[1] - uno[1])

  await ir(pagina, '/ingreso-mercancia')
  // The wait for the chooser starts along with the click, or its event could be missed.
  const [selector] = await Promise.all([
    pagina.waitForEvent('filechooser'),
    pagina.getByRole('button', { name: 'Archivo (PDF/XML/imagen)' }).click(),
  ])
  const inicio = performance.now()
  await selector.setFiles({
    name: 'factura.xml',
    mimeType: 'text/xml',
    buffer: Buffer.from(factura(datos)),
  })
  await pagina.getByRole('dialog', { name: 'Revisar precarga' }).waitFor({ timeout: 120_000 })
  const leida = performance.now() - inicio
  await contexto.close()
  // Only the slowest has the full title; the next three are indented beneath it.
  return [
    ...reportes.slice(0, 4).map(([titulo, tiempo], i) => ({
      nombre: i ? `  ${titulo}` : `El más lento de ${reportes.length} reportes del almacén: ${titulo}`,
      cifra: ms(tiempo),
      alternativa: 'límite 200 ms',
    })),
    {
      nombre: `Leer una factura de ${LINEAS} líneas de un proveedor nuevo`,
      cifra: ms(leida),
      alternativa: 'límite 2000 ms',
    },
  ]
}) satisfies Medida
