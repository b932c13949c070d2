import { textoPedido } from '#business/document/conVentas'
import { esVenta } from '#business/document/DocumentoVenta'
import type { EncargoVenta } from '#business/document/EncargoVenta'
import type { LineaDocumento } from '#business/document/LineaDocumento'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { ponerDocumento } from './abrirDocumento'
import { permiteVender } from './guardias'
import { instantaneaNueva } from './InstantaneaVenta'
import { comprador, conVariantes, type LineaEncargada, lineasDe } from './lineasEncargadas'
import { abrirLinea } from './lines/lineas'
import { PestanaVenta } from './PestanaVenta'
import { obtenerControladorVenta } from './puertas'
import { ventaDeEncargo } from './ventaDeEncargo'

export interface PorCobrar {
  readonly encargo: Omit<EncargoVenta, 'anticipo'> & Partial<Pick<EncargoVenta, 'anticipo'>>
  /** UUID; who isn't in the list of customers has only a name. */
  readonly cliente?: string
  readonly nombreCliente?: string
  /** What the sale says of itself, in the history and on paper. */
  readonly nota?: string
  readonly lineas: readonly LineaEncargada[]
}

/** What a line sells, whatever its size or price. */
const queEs = ({ idArticulo, cascoDe, nombreArticulo }: LineaDocumento) =>
  idArticulo ? `${idArticulo}` : cascoDe ? `casco ${cascoDe}` : nombreArticulo

/** Opens the till with the sale that ends a record: what was paid on it counts, and its prices hold. See `encargoConVenta`. */
export async function abrirEncargo({
  encargo,
  cliente,
  nombreCliente,
  nota = '',
  lineas,
}: PorCobrar): Promise<void> {
  // It would wait in a ticket that he can't open.
  if (!permiteVender()) return
  const caja = obtenerControladorVenta()
  await Promise.all([
    caja.abierta,
    buscar('ListaArticulos').carga,
    buscar('ListaClientes').carga,
    lineas.some(linea => 'variante' in linea && linea.variante) && obtenerListaVariantes().carga,
  ])
  if (!caja.admiteOtra()) return
  const { uuid, documento } = await ventaDeEncargo(encargo)
  if (documento && esVenta(documento))
    return mostrarAviso('Ventas', `${encargo.titulo} ya se cobró con la venta ${documento.folio}.`)
  const abierta = caja.pestanas.findIndex(pestana => pestana.uuid === uuid)
  const pedido = textoPedido(lineas)
  let acordado = lineas.flatMap(lineasDe)
  if (documento || abierta >= 0) {
    if (abierta >= 0) caja.cambiarPestana(abierta)
    else await ponerDocumento(caja, documento!, 'continuar')
    const { actual } = caja
    const antes = actual.encargo
    // Somebody had taken all of it off, or the record has other lines by now.
    if (!actual.lineas.length || (antes?.pedido && antes.pedido !== pedido)) {
      const dichas = await conVariantes(lineas)
      if (!dichas) return
      acordado = dichas.flatMap(lineasDe)
      const suyas = new Set(antes?.acordado.map(queEs))
      actual.fijarLineas([
        ...acordado.map(linea => ({ ...abrirLinea(linea), precioFijo: 'tecleado' as const })),
        ...actual.lineas.filter(linea => !suyas.has(queEs(linea))),
      ])
    }
  } else {
    const dichas = await conVariantes(lineas)
    if (!dichas) return
    acordado = dichas.flatMap(lineasDe)
    const conocido = cliente ? buscar('ListaClientes').porUuid(cliente) : undefined
    caja.ponerPestana(
      new PestanaVenta({
        ...instantaneaNueva(),
        ...(nombreCliente && { nombreCliente }),
        ...(conocido && comprador(conocido)),
        uuid,
        descripcionDocumento: nota,
        lineas: acordado,
      }),
    )
  }
  // More may have been paid on it since it was opened before.
  caja.actual.fijarEncargo({ anticipo: 0, ...encargo, acordado, pedido })
  buscar('EstadoPestanasVentas').irAPestanaShell('crearVenta')
}
