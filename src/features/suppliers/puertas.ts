/** What other features may ask of suppliers and purchasing. */
import { createElement } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { clavesPropuestas, type PistaSat } from '#business/supplier/datosSat'
import type {
  LineaAplicadaPrecarga,
  ResultadoRevisionPrecarga,
  VinculoPrecarga,
} from '#business/supplier/recepcion'
import { folioDeUuid, nuevoUuid } from '#data/database/ids'
import { Adjuntos } from '#data/media/Adjuntos'
import type { ParteOperacion } from '#data/records/Registros'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { paginaLista } from '#nav/routes/lugares'
import type { ArchivoElegido } from '#platform/Sistema'
import { buscar } from '#registry'
import { avisoAdvertencia, avisoError, mostrarAviso } from '#ui/dialogs/avisos'
import {
  confirmar,
  elegirOpcion,
  ingresarCantidad,
  ingresarTexto,
  mostrarModalPantallaCompleta,
} from '#ui/dialogs/dialogos'
import { formatearCantidad } from '#ui/text/formato'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import { nombrePedido, type PedidoProveedor, porLlegar } from './orders/PedidoProveedor'
import { pedirPedido } from './orders/permisoPedido'
import type { EntradaPedido } from './orders/ServicioPedidosProveedor'
import type { OrigenArchivoPrecarga } from './review/elegirArchivosPrecarga'
import type { PropsRevision } from './review/RevisionPrecarga'

export { SelectorProveedor } from './SelectorProveedor'

/** Whether this business keeps supplier orders, and this user may see them. */
export const seHacenPedidos = (): boolean => paginaLista('/pedidos-proveedor')

const NUEVO = 'nuevo'

/** Puts articles on one of the open orders, or on a new one; the answer is that order. */
async function agregarAPedido(entradas: readonly EntradaPedido[]): Promise<PedidoProveedor | undefined> {
  const servicio = buscar('ServicioPedidosProveedor')
  await Promise.all([servicio.pedidos.carga, servicio.lineas.carga])
  const elegido = await elegirOpcion('Agregar a pedido', [
    ...servicio.abiertos.map(pedido => ({
      valor: pedido.idUuid,
      etiqueta: nombrePedido(pedido),
      detalle: `${servicio.lineasDe(pedido).length} artículo(s)`,
      icono: 'shopping_cart_outlined',
    })),
    { valor: NUEVO, etiqueta: 'Nuevo pedido…', icono: 'add' },
  ])
  const pedido = elegido && servicio.pedidos.porUuid(elegido)
  if (pedido) {
    const permiso = await pedirPedido(nombrePedido(pedido))
    if (permiso) await servicio.agregar(pedido, entradas, permiso)
    return permiso && pedido
  }
  if (elegido !== NUEVO) return undefined
  const titulo = await ingresarTexto({
    titulo: 'Nuevo pedido',
    etiqueta: 'Título (opcional)',
    pista: 'Ej. Surtido semanal',
    guardar: 'Crear',
  })
  const permiso = titulo === undefined ? undefined : await pedirPedido(titulo)
  return permiso && servicio.crear(titulo!, entradas, permiso)
}

/** One article, as many as are missing or as the user says. */
export async function agregarArticuloAPedido(articulo: Articulo): Promise<void> {
  const falta = articulo.esServicio ? 0 : articulo.stockMinimo - articulo.stock
  const cantidad = await ingresarCantidad({
    titulo: 'Cantidad a pedir',
    subtitulo: articulo.nombre,
    inicial: falta > 0 ? falta : 1,
    decimales: true,
  })
  const pedido = cantidad && (await agregarAPedido([{ articulo, cantidad }]))
  if (pedido) mostrarAviso('Pedido', `Se agregó ${formatearCantidad(cantidad)} a "${nombrePedido(pedido)}"`)
}

export async function agregarVariosAPedido(entradas: readonly EntradaPedido[]): Promise<void> {
  if (!entradas.length) return mostrarAviso('Pedido', 'No hay artículos válidos en el carrito')
  const pedido = await agregarAPedido(entradas)
  if (pedido) mostrarAviso('Pedido', `${entradas.length} artículo(s) agregados a ${nombrePedido(pedido)}`)
}

const Revision = vistaPerezosa(async () => (await import('./review/RevisionPrecarga')).RevisionPrecarga)

async function revisar(
  revision: Omit<PropsRevision, 'cerrar'>,
): Promise<ResultadoRevisionPrecarga | undefined> {
  const { borrarBorradorPrecarga } = await import('./review/borradorPrecarga')
  const descartar = async (cerrar: () => void) => {
    const mensaje = 'Se borra lo que llevas revisado. El formulario de ingreso no cambia.'
    if (!(await confirmar('Descartar precarga', mensaje, { confirmar: 'Descartar', destructiva: true })))
      return
    buscar('ControladorRevisionPrecarga').descartar()
    cerrar()
    await borrarBorradorPrecarga()
  }
  return mostrarModalPantallaCompleta<ResultadoRevisionPrecarga>(
    'Revisar precarga',
    cerrar => createElement(Revision, { ...revision, cerrar }),
    {
      icono: 'fact_check_outlined',
      acciones: cerrar => [
        { icono: 'delete_outline', etiqueta: 'Descartar precarga', alPresionar: () => descartar(cerrar) },
      ],
    },
  )
}

/** The photos or papers wait for the receipt, also where the review is left half-way. */
async function guardarPapeles(archivos: readonly ArchivoElegido[]): Promise<string> {
  const id = nuevoUuid()
  const documentos = new Adjuntos({ de: 'precarga', id })
  for (const archivo of archivos) await documentos.agregar(archivo)
  return id
}

/**
 * Reads a supplier's ticket or invoice and has the user look it over: what a goods receipt then begins with. `antes` is what
 * that receipt was made of until now.
 */
export async function precargarIngreso(
  origen: OrigenArchivoPrecarga,
  antes: VinculoPrecarga | null,
): Promise<ResultadoRevisionPrecarga | undefined> {
  const { leerDocumentoDeCompra } = await import('./review/leerDocumentoDeCompra')
  const leido = await leerDocumentoDeCompra(origen)
  if (!leido) return undefined
  const { uuid } = leido.documento
  // By its fiscal folio an invoice is known: a receipt has one, or the other could be entered again.
  if (uuid && antes?.uuidCfdi && antes.uuidCfdi !== uuid) {
    await avisoAdvertencia(
      `Este ingreso ya es el de la factura ${antes.folioProveedor ?? ''}. Guárdalo, y lee la otra en un ingreso nuevo.`,
      { titulo: 'Una factura por ingreso' },
    )
    return undefined
  }
  const idDocumentos = await guardarPapeles(leido.archivos)
  return revisar({
    documento: { ...leido.documento, idDocumentos },
    idProveedor: leido.proveedor?.idUuid,
  })
}

/** A review that was left half-way, if the user wants to go on with it. */
export async function retomarPrecarga(): Promise<ResultadoRevisionPrecarga | undefined> {
  const { borrarBorradorPrecarga, leerBorradorPrecarga } = await import('./review/borradorPrecarga')
  const borrador = leerBorradorPrecarga()
  if (!borrador) return undefined
  const { preguntarPrecarga } = await import('./review/preguntarPrecarga')
  const respuesta = await preguntarPrecarga(borrador)
  if (respuesta === 'descartar') await borrarBorradorPrecarga()
  return respuesta === 'continuar' ? revisar({ documento: borrador.documento, borrador }) : undefined
}

export async function descartarPrecarga(): Promise<void> {
  await (await import('./review/borradorPrecarga')).borrarBorradorPrecarga()
}

/**
 * What is still to come of an order: the page's address names it and, where it isn't all, the supplier (empty: none).
 */
export async function ingresoDePedido(
  idPedido: string,
  idProveedor?: string,
): Promise<ResultadoRevisionPrecarga | undefined> {
  const servicio = buscar('ServicioPedidosProveedor')
  await Promise.all([servicio.pedidos.carga, servicio.lineas.carga, buscar('ListaArticulos').carga])
  const pedido = servicio.pedidos.porUuid(idPedido)
  if (!pedido) return undefined
  const lineas = servicio
    .lineasDe(pedido)
    .filter(linea => idProveedor === undefined || linea.idProveedor === idProveedor)
    .flatMap(linea => {
      const { idArticulo, costoUnitario } = linea
      const articulo = buscar('ListaArticulos').porUuid(idArticulo)
      const piezas = articulo?.permiteDecimales ? porLlegar(linea) : Math.ceil(porLlegar(linea))
      return articulo && piezas > 0
        ? [{ idArticulo: articulo.idArticulo, cantidad: piezas, costoUnitario, nota: '' }]
        : []
    })
  return {
    idProveedor: idProveedor || undefined,
    referencia: `Pedido #${folioDeUuid(pedido.idUuid)}`,
    aCredito: false,
    lineas,
    vinculo: { idPedido, alias: [] },
  }
}

async function pedidoDe(idPedido: string | undefined): Promise<PedidoProveedor | undefined> {
  if (!idPedido) return undefined
  const servicio = buscar('ServicioPedidosProveedor')
  await Promise.all([servicio.pedidos.carga, servicio.lineas.carga])
  return servicio.pedidos.porUuid(idPedido)
}

/** How many of each product, by UUID. */
function sumarPiezas(lineas: readonly { idArticulo: string; cantidad: number }[]): Map<string, number> {
  const piezas = new Map<string, number>()
  for (const { idArticulo, cantidad } of lineas)
    piezas.set(idArticulo, (piezas.get(idArticulo) ?? 0) + cantidad)
  return piezas
}

/** What a receipt changes in the order that it belongs to: saved with it, or not at all. */
export async function recepcionDePedido(
  idPedido: string | undefined,
  lineas: readonly Pick<LineaAplicadaPrecarga, 'idArticulo' | 'cantidad'>[],
): Promise<ParteOperacion | undefined> {
  const pedido = await pedidoDe(idPedido)
  if (!pedido) return undefined
  const llegadas = lineas.map(({ idArticulo, cantidad }) => ({
    idArticulo: buscar('ListaArticulos').porNumero(idArticulo)?.idUuid ?? '',
    cantidad,
  }))
  return buscar('ServicioPedidosProveedor').recepcion(pedido, sumarPiezas(llegadas))
}

/** The same where that receipt is cancelled; its lines name products by UUID. */
export async function recepcionCancelada(
  idPedido: string | undefined,
  lineas: readonly { idArticulo: string; cantidad: number }[],
): Promise<ParteOperacion | undefined> {
  const pedido = await pedidoDe(idPedido)
  return pedido && buscar('ServicioPedidosProveedor').recepcionCancelada(pedido, sumarPiezas(lineas))
}

/** The receipt that this invoice, or one with the same number of the same supplier, came in with already. */
export async function facturaIngresada(
  { uuidCfdi: uuid, folioProveedor }: Pick<VinculoPrecarga, 'uuidCfdi' | 'folioProveedor'>,
  idProveedor: string,
): Promise<{ readonly idUuid: string; readonly fecha?: Date } | undefined> {
  const { facturasCapturadas } = await import('./review/ListaFacturasCapturadas')
  const capturadas = facturasCapturadas()
  await capturadas.carga
  return capturadas.misma({ uuid }) ?? capturadas.conFolio({ folio: folioProveedor }, idProveedor)
}

interface IngresoHecho {
  /** UUID of the receipt. */
  idIngreso: string
  idProveedor?: string
  vinculo?: VinculoPrecarga
}

/** A receipt is saved: its papers go with it, and the supplier's names for our products are learnt. */
export async function alGuardarIngreso({ idIngreso, idProveedor, vinculo }: IngresoHecho): Promise<void> {
  if (!vinculo) return
  const { idsDocumentos = [], alias } = vinculo
  for (const id of idsDocumentos)
    await new Adjuntos({ de: 'precarga', id }).pasarA({ de: 'compra', id: idIngreso })
  await descartarPrecarga()
  if (!alias.length) return
  const { aliasProveedores } = await import('./review/ListaAliasProveedores')
  const proveedores = buscar('ListaProveedores')
  await proveedores.carga
  const proveedor = proveedores.porUuid(idProveedor ?? '')
  await aliasProveedores().aprender(proveedor?.rfc || idProveedor || '', alias)
  const { ensenarAlias } = await import('./review/analizarDocumentoCompra')
  void ensenarAlias(proveedor?.idProveedor, alias)
}

/** Completes what an invoice must say of a product, with the keys that its supplier's invoice had. */
export async function editarDatosSat(articulo: Articulo, pista: PistaSat): Promise<void> {
  const { abrirDialogoDatosSat } = await import('./review/abrirDialogoDatosSat')
  const claves = await abrirDialogoDatosSat({
    nombreArticulo: articulo.nombre,
    iniciales: clavesPropuestas(articulo, pista),
    delXml: [pista.claveProdServ, pista.claveUnidad].filter(clave => clave !== undefined),
  })
  if (!claves) return
  try {
    await obtenerServicioArticulos().actualizarArticuloSinConexion(articulo, claves)
    mostrarAviso('Datos SAT', `${articulo.nombre}: ${claves.claveProdServ} · ${claves.claveUnidad}`)
  } catch (error) {
    await avisoError('No se pudieron guardar los datos SAT', { titulo: 'Datos SAT', error })
  }
}
