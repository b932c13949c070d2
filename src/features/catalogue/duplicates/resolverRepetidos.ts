import type { Articulo } from '#business/article/Articulo'
import { precioConIva } from '#business/price/precioConIva'
import { buscar } from '#registry'
import { avisarHecho, avisoError } from '#ui/dialogs/avisos'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { abrirFormularioArticulo } from '../editor/abrirFormularioArticulo'
import { sugerirSku } from '../editor/sugerirSku'
import { obtenerListaVariantes } from '../ListaVariantes'
import { obtenerServicioArticulos } from '../ServicioArticulos'

/** Its sizes, batches and serial numbers would be left behind. */
const seDejaUnir = ({ idUuid, perecedero, controlaSerie }: Articulo) =>
  !perecedero && !controlaSerie && obtenerListaVariantes().deArticulo(idUuid).length === 0

/** Two products with one code: they are one, with name and price of either, or the newer one gets a code of its own. */
export async function resolverRepetidos(antiguo: Articulo, nuevo: Articulo): Promise<void> {
  await obtenerListaVariantes().carga
  const lista = buscar('ListaArticulos')
  const [queda, sobra] = [lista.porUuid(antiguo.idUuid), lista.porUuid(nuevo.idUuid)]
  if (!queda || !sobra) return avisarHecho('Ya se resolvió en otra caja.')
  const hacer = await elegirOpcion('Dos artículos con un código', opciones(queda, sobra))
  await hacer?.().catch((error: unknown) => avisoError('No se pudo guardar', { error }))
}

function opciones(queda: Articulo, sobra: Articulo) {
  const servicio = obtenerServicioArticulos()
  const precio = ({ precioVenta }: Articulo) => formatearDinero(precioConIva(precioVenta))
  const existencia = formatearCantidad(queda.stock + sobra.stock)
  const unir = (datos: Articulo) => ({
    etiqueta: `Son el mismo: ${datos.nombre} a ${precio(datos)}`,
    detalle: `Quedan en uno, con existencia ${existencia}`,
    valor: async () => {
      await servicio.unirArticulos(queda, sobra, datos)
      avisarHecho(`${datos.nombre} quedó en uno, con existencia ${existencia}.`)
    },
  })
  const iguales = queda.nombre === sobra.nombre && precio(queda) === precio(sobra)
  const sku = sugerirSku(sobra.nombre)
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
  const unidos = seDejaUnir(sobra) ? [unir(queda), ...(iguales ? [] : [unir(sobra)])] : []
  return [...unidos, separar]
}
