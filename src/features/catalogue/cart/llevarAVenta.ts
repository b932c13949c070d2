import { sePesa } from '#business/article/Articulo'
import { obtenerControladorVenta } from '#features/pos/puertas'
import { buscar } from '#registry'
import { avisos, mostrarAviso, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import type { OpcionLista } from '#ui/dialogs/preguntas'
import { contar } from '#ui/lists/NombreRegistros'
import { formatearDinero } from '#ui/text/formato'
import type { CarritoLocal } from '../CarritoLocal'

type Caja = ReturnType<typeof obtenerControladorVenta>
type Ticket = Caja['actual']

const conAlgo = ({ lineas, notaCredito }: Ticket) => lineas.length > 0 || notaCredito

/** One of the open tickets, the one on screen first, or a new one. */
function destinos({ pestanas, actual, titulos }: Caja): OpcionLista<Ticket | 'nueva'>[] {
  const abiertas = pestanas
    .map((pestana, i) => ({ pestana, titulo: titulos[i] }))
    .filter(({ pestana }) => conAlgo(pestana))
  return [
    ...abiertas
      .sort((una, otra) => Number(otra.pestana === actual) - Number(una.pestana === actual))
      .map(({ pestana, titulo }) => {
        const { lineas, comprador, totales, notaCredito, documento } = pestana
        const deAqui = pestana === actual ? 'Sumar a la venta actual' : `Sumar a «${titulo}»`
        return {
          valor: pestana,
          etiqueta: notaCredito ? `Sumar a venta a crédito #${documento?.folio}` : deAqui,
          detalle: [
            pestana === actual && comprador.nombre,
            `${lineas.length} art(s)`,
            `Total: ${formatearDinero(totales.total)}`,
          ]
            .filter(Boolean)
            .join(' · '),
          icono: notaCredito ? 'credit_score_outlined' : 'playlist_add',
        }
      }),
    {
      valor: 'nueva',
      etiqueta: 'En una venta nueva',
      detalle: 'Iniciar un ticket limpio para los artículos del carrito',
      icono: 'add_shopping_cart',
    },
  ]
}

/** With what the till has said of one of them, if it did. */
function avisarQuedaron(porque?: string) {
  const mensaje = 'Algunos artículos no entraron en la venta; se quedan en el carrito.'
  mostrarBannerAviso({
    titulo: 'Carrito',
    mensaje: porque ? `${porque}. ${mensaje}` : mensaje,
    tono: 'aviso',
    segundos: 12,
  })
}

/**
 * Into an open ticket or a new one; what doesn't go in stays in the cart, as what was deleted since. Answers false when
 * nobody chose, or nothing went in.
 */
export async function llevarAVenta(carrito: CarritoLocal): Promise<boolean> {
  const caja = obtenerControladorVenta()
  await Promise.all([caja.abierta, buscar('ListaArticulos').carga])
  if (!caja.admiteOtra()) return false
  const { vendibles } = carrito
  if (vendibles.length === 0) {
    mostrarAviso('Carrito', 'Lo que hay en el carrito ya no está en el catálogo.')
    return false
  }
  if (caja.pestanas.some(conAlgo)) {
    const destino = await elegirOpcion('¿Dónde agregar los artículos?', destinos(caja), undefined, {
      mensaje: `El carrito tiene ${contar(carrito.unidades, ['artículo', 'artículos'])}. Elige si deseas sumarlos a la venta actual o abrir una nueva:`,
    })
    if (!destino) {
      mostrarAviso('Carrito', 'Importación cancelada. Los artículos se conservan en el carrito.')
      return false
    }
    if (destino !== 'nueva') caja.cambiarPestana(caja.pestanas.indexOf(destino))
    else if (caja.actual.tieneContenido) caja.nuevaPestana()
  }
  const para = caja.actual
  let entraron = 0
  let porque: string | undefined
  for (const { articulo, cantidadVenta, cantidadCotizacion, precioUnitario, texto } of vendibles) {
    const cantidad = cantidadVenta + cantidadCotizacion
    // One tap put it there, and nobody said that it is a whole kilo. A quote names the price of one.
    const porPesar = cantidad === 1 && cantidadVenta === 1 && sePesa(articulo)
    const dada = porPesar ? undefined : cantidad
    const { banner } = avisos
    const entro = await caja.agregarArticulo(articulo, dada, {
      para,
      precio: precioUnitario,
      nombre: texto,
      paraCotizar: cantidadVenta === 0,
    })
    if (entro) {
      entraron++
      carrito.quitar(articulo.idArticulo)
    } else if (avisos.banner !== banner) porque = avisos.banner?.mensaje
  }
  // Whoever went back from the scale is where he was; why else nothing is sold has just been said.
  if (!entraron) return false
  caja.buscador.dejar()
  const donde = para.notaCredito ? 'la venta a crédito' : 'la venta'
  if (carrito.unidades === 0)
    mostrarAviso('Carrito', `Artículos cargados en ${donde} con éxito.`, { segundos: 4 })
  else avisarQuedaron(porque)
  return true
}
