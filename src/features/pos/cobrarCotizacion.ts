import { esNombrePublicoGeneral } from '#business/customer/publicoGeneral'
import { textoPedido } from '#business/document/conVentas'
import type { EncargoVenta } from '#business/document/EncargoVenta'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { fallaAlRetomar, ponerDocumento } from './abrirDocumento'
import { permiteVender } from './guardias'
import { conVariantes, type LineaEncargada, lineasDe } from './lineasEncargadas'
import { abrirLinea } from './lines/lineas'
import { pestanaDe } from './pestanaDe'
import { obtenerControladorVenta } from './puertas'

export interface CotizacionPorCobrar {
  readonly encargo: Omit<EncargoVenta, 'anticipo'>
  /** UUID of the quote. */
  readonly cotizacion: string
  /** UUID of whose record it is: he buys where the quote was made for nobody in particular. */
  readonly cliente?: string
  /** Where he has none. */
  readonly nombreCliente?: string
  /** What the record has by now, as `abrirEncargo` would sell it … */
  readonly lineas: readonly LineaEncargada[]
  /** … and what of it the quote lacks. */
  readonly faltan: readonly LineaEncargada[]
}

/** Opens the till with a quote whose sale ends a record, and with what came onto that since it was quoted. */
export async function cobrarCotizacion(porCobrar: CotizacionPorCobrar): Promise<void> {
  const { encargo, cotizacion, cliente, nombreCliente, lineas, faltan } = porCobrar
  if (!permiteVender()) return
  const caja = obtenerControladorVenta()
  const clientes = buscar('ListaClientes')
  await Promise.all([
    caja.abierta,
    buscar('ListaArticulos').carga,
    clientes.carga,
    obtenerListaVariantes().carga,
  ])
  if (!caja.admiteOtra()) return
  const documento = await buscar('ServicioVentas').cargarVentaLocal(cotizacion)
  const falla = documento ? fallaAlRetomar(documento, 'continuar') : 'La cotización no está en este equipo.'
  if (!documento || falla) return mostrarAviso('Ventas', falla!)
  const dichas = await conVariantes(faltan)
  if (!dichas) return
  const nuevas = dichas.flatMap(lineasDe)
  await ponerDocumento(caja, documento, 'continuar')
  const { actual } = caja
  const { comprador } = actual
  const suyo = cliente ? clientes.porUuid(cliente) : undefined
  // Whom the quote or the till has named pays for it.
  if (suyo && (!comprador.cliente || comprador.esPublicoGeneral)) comprador.fijarCliente(suyo)
  else if (nombreCliente && esNombrePublicoGeneral(comprador.nombre)) comprador.fijarNombre(nombreCliente)
  const pedido = textoPedido(lineas)
  // Brought here before, it has them already, unless the record has others by now.
  if (actual.encargo?.pedido !== pedido) {
    const suyas = actual.encargo ? pestanaDe(documento, 'continuar').lineas : actual.lineas
    actual.fijarLineas([
      ...suyas,
      ...nuevas.map(linea => ({ ...abrirLinea(linea), precioFijo: 'tecleado' as const })),
    ])
  }
  actual.fijarEncargo({ anticipo: 0, ...encargo, acordado: [...documento.items, ...nuevas], pedido })
  buscar('EstadoPestanasVentas').irAPestanaShell('crearVenta')
}
