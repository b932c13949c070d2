import { pedirPermiso } from '#business/consent/pedirPermiso'
import { alcanzaLaCaja } from '#business/drawer/alcanzaLaCaja'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { type Lote, lotesDisponiblesFifo } from '#business/goods/Lote'
import { mensajeDeError } from '#data/cloud/errores'
import { abrirPdfEnVisor } from '#features/documents/puertas'
import { buscar } from '#registry'
import { avisarHecho, avisoError } from '#ui/dialogs/avisos'
import { confirmar, ejecutarConProgreso, elegirOpcion } from '#ui/dialogs/dialogos'
import { fechaCorta, formatearCantidad, formatearDinero } from '#ui/text/formato'
import { cuentaDe } from './cuentaDe'
import { type Consignacion, FORMAS, obtenerConsignaciones, productorDe } from './ListaConsignaciones'
import { liquidar } from './liquidar'

/** Pays the producer: what he gets is read before anybody says how. */
export async function pagarAlProductor(consignacion: Consignacion): Promise<void> {
  const cuenta = await cuentaDe(consignacion)
  const { vendido, comision, neto } = cuenta
  const detalle = `Vendido ${formatearDinero(vendido)}, comisión ${formatearDinero(comision)}, gastos ${formatearDinero(consignacion.gastos)}`
  const forma = await elegirOpcion(
    `${productorDe(consignacion)} recibe ${formatearDinero(Math.max(0, neto))}`,
    (Object.keys(FORMAS) as (keyof typeof FORMAS)[]).map((valor, i) => ({
      valor,
      etiqueta: FORMAS[valor],
      detalle: i === 0 ? detalle : undefined,
      icono: valor === 'efectivo' ? 'payments_outlined' : 'account_balance_outlined',
    })),
  )
  if (!forma || (forma === 'efectivo' && !(await alcanzaLaCaja(neto, 'El pago')))) return
  const lineas = [`${consignacion.folio} · ${productorDe(consignacion)}`, formatearDinero(neto)]
  const permiso = await pedirPermiso('acc.deudas.mutar', { titulo: 'Liquidar consignación', lineas })
  if (!permiso) return
  await liquidar(consignacion, forma, cuenta, permiso)
  avisarHecho(`${productorDe(consignacion)} recibió ${formatearDinero(neto)}`, 'Consignación liquidada')
}

export async function verDocumento(consignacion: Consignacion): Promise<void> {
  try {
    const bytes = await ejecutarConProgreso('Generando PDF…', async () =>
      (await import('./pdfConsignacion')).pdfConsignacion(consignacion),
    )
    await abrirPdfEnVisor(bytes, `consignacion_${consignacion.folio.replace(/[^\w-]+/g, '_')}.pdf`)
  } catch (error) {
    await avisoError(mensajeDeError(error, 'No se pudo generar el documento'), { titulo: 'PDF', error })
  }
}

const nombreDe = ({ articulo }: Lote) => buscar('ListaArticulos').porUuid(articulo)?.nombre ?? 'Artículo'

/** Goods that are there already are his: left over from the last time, or noted as something else. */
export async function ligarLote(consignacion: Consignacion): Promise<void> {
  const lotes = obtenerLotes()
  await Promise.all([lotes.carga, obtenerConsignaciones().carga])
  const estadoDe = (lote: Lote) => obtenerConsignaciones().porUuid(lote.idConsignacion)?.estado
  const libres = lotesDisponiblesFifo(lotes.todos).filter(lote => estadoDe(lote) !== 'abierta')
  if (!libres.length) return void avisarHecho('No hay lotes con existencia por ligar', 'Consignación')
  const elegido = await elegirOpcion(
    'Ligar lote',
    libres.map(lote => ({
      valor: lote,
      etiqueta: nombreDe(lote),
      detalle: `${fechaCorta(lote.fechaEntrada)} · quedan ${formatearCantidad(lote.existencia)}`,
      icono: 'inventory_2_outlined',
    })),
  )
  if (!elegido) return
  const yaPagado =
    elegido.idIngreso &&
    !(await confirmar(
      '¿Este lote ya se compró?',
      `${nombreDe(elegido)} entró con un ingreso de mercancía. Si ya se pagó o se debe, el productor cobraría dos veces.`,
      { confirmar: 'Es de consignación' },
    ))
  if (yaPagado) return
  await lotes.guardar({ ...elegido, idConsignacion: consignacion.idUuid }, elegido)
  avisarHecho('Lote ligado', nombreDe(elegido))
}
