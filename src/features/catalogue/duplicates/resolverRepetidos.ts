/*
 * Lets the user settle products that share a code and writes the outcome through the article
 * service. Both entry points first read the pairs again with siguenRepetidos, so they work on the
 * products as they are now and stop with a notice when nothing is left to do. A single pair gets a
 * choice between joining and keeping apart, while a list gets one confirmation and one joint
 * write. A write that fails ends in an error message, not in a rejected promise.
 */
import type { Articulo } from '#business/article/Articulo'
import { precioConIva } from '#business/price/precioConIva'
import { avisarHecho, avisoError } from '#ui/dialogs/avisos'
import { confirmar, ejecutarConProgreso, elegirOpcion } from '#ui/dialogs/dialogos'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { abrirFormularioArticulo } from '../editor/abrirFormularioArticulo'
import { sugerirSku } from '../editor/sugerirSku'
import { obtenerServicioArticulos } from '../ServicioArticulos'
import { type Repetidos, siguenRepetidos } from './repetidos'

const yaResuelto = () => avisarHecho('Ya se resolvió en otra caja.')
const fallar = (error: unknown) => avisoError('No se pudo guardar', { error })

/** Two products with one code: they are one, with name and price of either, or the newer one gets a code of its own. */
export async function resolverRepetidos(par: Repetidos): Promise<void> {
  const ahora = siguenRepetidos(par)
  if (!ahora) return yaResuelto()
  const hacer = await elegirOpcion('Dos artículos con un código', opciones(ahora))
  // Without a chosen option there is nothing to run, and the optional call skips the catch as
  // well.
  await hacer?.().catch(fallar)
}

function opciones(par: Repetidos) {
  const { queda, sobra } = par
  const servicio = obtenerServicioArticulos()
  const precio = ({ precioVenta }: Articulo) => formatearDinero(precioConIva(precioVenta))
  // Added up before anything is written: 3 of one and 4 of the other are announced as 7.
  const existencia = formatearCantidad(queda.stock + sobra.stock)
  // datos only says whose name and price are offered; queda and sobra keep their parts in either
  // option.
  const unir = (datos: Articulo) => ({
    etiqueta: `Son el mismo: ${datos.nombre} a ${precio(datos)}`,
    detalle: `Quedan en uno, con existencia ${existencia}`,
    valor: async () => {
      await servicio.unirArticulos([{ queda, sobra, datos }])
      avisarHecho(`${datos.nombre} quedó en uno, con existencia ${existencia}.`)
    },
  })
  // Compares prices as they are shown. When name and shown price agree, a second option would read
  // just like the first, so it is left out.
  const iguales = queda.nombre === sobra.nombre && precio(queda) === precio(sobra)
  const sku = sugerirSku(sobra.nombre)
  // Without a barcode the newer product can share nothing but its SKU, so a new SKU is enough to
  // part them. With one, the form opens for somebody to correct the codes.
  const separar = sobra.codigoBarras.trim()
    ? {
        etiqueta: 'Son distintos',
        detalle: `Corregir los códigos de ${sobra.nombre}`,
        valor: async () => void (await abrirFormularioArticulo({ articulo: sobra })),
      }
    : {
        etiqueta: 'Son distintos',
        detalle: `${sobra.nombre} recibe la clave ${sku}`,
        valor: async () => {
          await servicio.actualizarArticuloSinConexion(sobra, { sku })
          avisarHecho(`${sobra.nombre} tiene ahora la clave ${sku}.`)
        },
      }
  return [unir(queda), ...(iguales ? [] : [unir(sobra)]), separar]
}

/** Two tills had a catalogue each before they worked together. */
export async function unirTodos(pares: readonly Repetidos[]): Promise<void> {
  // Pairs settled in the meantime drop out here, so the count in the question and in the notice is
  // that of the pairs really joined.
  const ahora = pares.flatMap(par => siguenRepetidos(par) ?? [])
  if (ahora.length === 0) return yaResuelto()
  const acepta = await confirmar(
    'Unir artículos repetidos',
    `${ahora.length} artículos están dos veces, con el mismo código y el mismo nombre.\n\nDe cada uno queda el que ` +
      'estaba primero, con su precio y la existencia de los dos.',
    { confirmar: 'Unir' },
  )
  if (!acepta) return
  const uniones = ahora.map(({ queda, sobra }) => ({ queda, sobra, datos: queda }))
  await ejecutarConProgreso('Uniendo artículos…', () => obtenerServicioArticulos().unirArticulos(uniones))
    .then(() => avisarHecho(`${ahora.length} artículos quedaron en uno.`))
    .catch(fallar)
}
