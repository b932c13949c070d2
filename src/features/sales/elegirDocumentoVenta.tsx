import { compareShallow, reaction } from 'mobx'
import { esVenta, nombreComprador, type ResumenVenta } from '#business/document/DocumentoVenta'
import { sinMarcaEspera } from '#business/document/marcaEspera'
import { buscar } from '#registry'
import { intentar } from '#ui/dialogs/intentar'
import { elegirRegistro } from '#ui/lists/elegirRegistro'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { formatearDinero, formatearFechaHora } from '#ui/text/formato'
import { conAnteriores } from './conAnteriores'
import { estadoVenta, textosBuscables } from './history/textosHistorial'
import { obtenerIndiceVentas } from './IndiceVentas'

type Cuales = (venta: ResumenVenta) => boolean

/** Sales and quotes to pick from; the likely ones first, until something is searched for. */
export function documentosParaElegir(probable?: Cuales, sirve?: Cuales): ListaFiltrada<ResumenVenta> {
  const lista: ListaFiltrada<ResumenVenta> = new ListaFiltrada<ResumenVenta>({
    fuente: () => {
      const { recientes } = buscar('ListaVentas')
      if (!probable || lista.busqueda.trim()) return recientes
      return [...recientes.filter(probable), ...recientes.filter(venta => !probable(venta))]
    },
    entra: sirve,
    texto: textosBuscables,
    filtros: sirve
      ? []
      : [
          { clave: 'todos', etiqueta: 'Todos', grupo: 'tipo' },
          { clave: 'ventas', etiqueta: 'Ventas', grupo: 'tipo', pasa: esVenta },
          { clave: 'cotizaciones', etiqueta: 'Cotizaciones', grupo: 'tipo', pasa: venta => !esVenta(venta) },
        ],
  })
  return lista
}

export interface OpcionesDocumento {
  titulo?: string
  /** Whose documents come first … */
  idCliente?: number
  /** … or which ones. */
  probable?: Cuales
  /** Only these are offered. */
  sirve?: Cuales
}

/** Lets the user pick a sale or a quote that another record belongs to. */
export async function elegirDocumentoVenta({
  titulo = 'Vincular venta o cotización',
  idCliente = 0,
  probable = idCliente > 0 ? venta => venta.idCliente === idCliente : undefined,
  sirve,
}: OpcionesDocumento = {}): Promise<ResumenVenta | undefined> {
  const lista = documentosParaElegir(probable, sirve)
  if (idCliente > 0) void conAnteriores(ventas => ventas.traerDeCliente(idCliente))
  const indice = obtenerIndiceVentas()
  // All of his, also the quote of last year.
  if (idCliente > 0) void intentar(() => buscar('ListaVentas').traerDeCliente(idCliente))
  // An old one is there as soon as somebody looks for it, and it can be found.
  const soltar = reaction(
    () => [lista.busqueda.trim(), indice.leido] as const,
    async ([busqueda]) => busqueda && buscar('ListaVentas').traer(await indice.buscar(busqueda)),
    { delay: 200, equals: compareShallow },
  )
  try {
    return await elegirRegistro({
      titulo,
      icono: 'receipt_long_outlined',
      pista: 'Buscar cliente, folio, monto, tipo o descripción',
      lista,
      nombre: venta => `${venta.folio} ${nombreComprador(venta)}`,
      dibujar: venta => (
        <FilaLista
          icono={esVenta(venta) ? 'receipt_long_outlined' : 'request_quote_outlined'}
          titulo={nombreComprador(venta)}
          datos={[formatearFechaHora(venta.fechaDocumento), venta.folio, sinMarcaEspera(venta.descripcion)]}
          cifra={formatearDinero(venta.total)}
          estado={estadoVenta(venta)}
        />
      ),
    })
  } finally {
    soltar()
  }
}
