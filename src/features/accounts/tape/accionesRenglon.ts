/** What a user does with the lines of a customer's tape, with the questions on the way. */

import type { Articulo } from '#business/article/Articulo'
import type { VarianteProducto } from '#business/article/VarianteProducto'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import type { Cliente } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { type AbonoCobrado, METODO_SALDO_FAVOR } from '#business/document/AbonoVenta'
import { formaDeCobro } from '#business/document/cobros'
import { faltaEnCaja } from '#business/drawer/alcanzaLaCaja'
import { elegirCajaQueDevuelve, otraCajaDe } from '#business/drawer/cajaDeCobro'
import { llevaCuentas } from '#business/drawer/puedeCobrar'
import { buscarLocalId, nuevoUuid } from '#data/database/ids'
import { redondear2, redondear3 } from '#data/database/valores'
import { conEspera } from '#data/sync/operaciones'
import { type PrecioDe, preciosDelCliente } from '#features/autoparts/preciosDelCliente'
import { preguntarMercancia } from '#features/catalogue/preguntarMercancia'
import { elegirArticulo, elegirVariante, escanearArticulo, leerCodigo } from '#features/catalogue/puertas'
import { ofrecerComplemento, seFactura } from '#features/invoicing/puertas'
import { permitePrometidas } from '#features/pos/guardias'
import { conSuDescuento, porDevolver } from '#features/sales/changes/puertas'
import { idDescuento } from '#features/sales/filasAbono'
import { eliminadoJunto } from '#features/sales/payments/puertas'
import { buscar } from '#registry'
import { avisarHecho, avisos, mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar, elegirOpcion } from '#ui/dialogs/dialogos'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { pagadoDeMasEnCinta, seDebeDeNuevo } from '../enCinta'
import { comprobanteDeCinta, idDeResto } from '../pagarCinta'
import { aplicarSaldoFavor } from '../saldoFavor'
import {
  type ArticuloElegido,
  articuloDe,
  capturaDeArticulo,
  ligarArticulo,
  precioSinAlcanzar,
  sacarArticulo,
  salenPiezas,
  sinExistencia,
  yaSacadas,
} from './articuloDeRenglon'
import { type CintaCliente, textoRenglon } from './CintaCliente'
import { enFacturas } from './facturasPorPagar'
import { type CargoCapturado, cantidadDeCaptura, fecharCaptura, leerCargo } from './leerCargo'
import { pedirAbono } from './pedirAbono'
import { preguntarPiezas } from './preguntarPiezas'
import { abonoDeRenglon, leerRenglones, type RenglonCinta } from './RenglonCinta'
import { agregarRenglon, corregirRenglon, parteRenglon, quitarRenglon } from './renglones'
import type { Subgrupo } from './subgrupos'

const COMO_PAGO = [
  { valor: 'EFECTIVO', etiqueta: 'Efectivo', icono: 'payments_outlined' },
  { valor: 'TRANSFERENCIA', etiqueta: 'Transferencia', icono: 'account_balance_outlined' },
  { valor: 'TARJETA', etiqueta: 'Tarjeta', icono: 'credit_card' },
  { valor: '', etiqueta: 'Sin dinero', detalle: 'Un descuento o una corrección', icono: 'money_off' },
]

/** What was last said of a payment, with its receipt: neither holds any more once a line has been taken back. */
let abonoDicho = ''

/** With what he has here, where that is enough. */
function conSaldo({ idUuid }: Cliente, monto: number) {
  const { saldoFavor = 0 } = buscar('ListaClientes').porUuid(idUuid) ?? {}
  const etiqueta = `A favor ${formatearDinero(saldoFavor)}`
  const opcion = { valor: METODO_SALDO_FAVOR, etiqueta, icono: 'account_balance_wallet_outlined' }
  return monto > 0 && monto <= saldoFavor + 0.005 ? [opcion] : []
}

export const permisoSinDinero = (cliente: Cliente, monto: number) =>
  pedirPermiso('acc.ventas.ajustar_saldo', {
    titulo: 'Quitar deuda sin dinero',
    lineas: [nombreVisible(cliente), formatearDinero(Math.abs(monto))],
  })

const SIN_PERMISO = 'Necesitas permiso para recibir abonos'

/** Whoever has paid everything finds his tape clean. */
async function alTerminar(cinta: CintaCliente): Promise<void> {
  if (Math.abs(cinta.total) > 0.009) return
  await cinta.leer()
  await cinta.guardarSaldados()
}

async function ofrecerComplementos(abonos: readonly { id: string; paga?: string }[]): Promise<void> {
  if (seFactura()) for (const { id, paga } of abonos) if (paga) await ofrecerComplemento(id)
}

/** Writes what was typed, or says why not; false when the user thought better of it. */
export async function anotar(
  cinta: CintaCliente,
  cliente: Cliente,
  { texto, monto }: CargoCapturado,
  id: string,
): Promise<boolean | string> {
  const { destinoConIva: conIva, destino: grupo } = cinta
  const renglon = { ...leerCargo(fecharCaptura(texto, new Date())), grupo, id }
  if (monto < 0) return abonar(cinta, cliente, renglon)
  if (!llevaCuentas()) return SIN_PERMISO
  cinta.alAnotar(id)
  await agregarRenglon(cliente, { ...renglon, conIva })
  return true
}

function fallaSiPagaDeMas({ total, sinNota }: CintaCliente, baja: number): string | undefined {
  if (baja > total + 0.005)
    return `Sólo debe ${formatearDinero(Math.max(0, total))}. Lo que deja de más se guarda en «Saldo a favor».`
  if (baja > sinNota + 0.005)
    return `Fuera de sus notas sólo debe ${formatearDinero(Math.max(0, sinNota))}. Las notas se pagan en «Abonar».`
  return undefined
}

/** Takes what lowers the debt of a subgroup: money, and a discount with it. */
async function abonar(
  cinta: CintaCliente,
  cliente: Cliente,
  renglon: CargoCapturado & { grupo: string; id: string },
  descuento = 0,
  /** Where that needs no question: "" for what brings no money. */
  como?: '',
): Promise<boolean | string> {
  if (!llevaCuentas()) return SIN_PERMISO
  const { monto, grupo, id } = renglon
  cinta.alAnotar(id)
  const baja = redondear2(descuento - monto)
  // Right after a start it isn't known yet what belongs to his notes.
  await buscar('ListaVentas').carga
  const deMas = fallaSiPagaDeMas(cinta, baja)
  if (deMas) return deMas
  // The Enter that ended the line may come twice: it doesn't say how he paid.
  const metodoPago =
    como ??
    (await elegirOpcion(
      `¿Cómo pagó ${formatearDinero(-monto)}?`,
      COMO_PAGO.toSpliced(-1, 0, ...conSaldo(cliente, -monto)).filter(({ valor }) => valor || !descuento),
      undefined,
      { inesperada: true },
    ))
  if (metodoPago === undefined) return false
  const sinDinero = descuento || (metodoPago ? 0 : monto)
  const permiso = sinDinero ? await permisoSinDinero(cliente, sinDinero) : undefined
  if (sinDinero && !permiso) return false
  // Another till may have been paid while somebody was asked here.
  const deMasAhora = fallaSiPagaDeMas(cinta, baja)
  if (deMasAhora) return deMasAhora
  // A discount comes with what is paid of one subgroup.
  const [{ grupo: pagado }, resto] = descuento ? [{ grupo }] : cinta.repartirPago(baja, grupo)
  const pago = { ...renglon, grupo: pagado, metodoPago }
  const parte = (cuanto: number) => ({ monto: -cuanto, texto: `-${cuanto} ${renglon.concepto}` })
  const enLineas = resto ? { ...pago, ...parte(redondear2(baja - resto.monto)) } : pago
  const [abonado, ...partes] = [
    ...(await enFacturas(await leerRenglones(cliente), enLineas)),
    ...(resto ? [{ ...pago, ...parte(resto.monto), grupo: resto.grupo, id: idDeResto(id) }] : []),
  ]
  // Written in one moment, the payment still stands before its discount.
  const orden = Date.now()
  const rebaja = descuento && {
    orden: orden + 1,
    ...leerCargo(fecharCaptura(`-${descuento} descuento`, new Date())),
    id: idDescuento(id),
    grupo: pago.grupo,
  }
  const primero = rebaja ? { ...abonado!, orden } : abonado!
  // Each line gives back what it took, should it be deleted.
  const deSaldo = [primero, ...partes].map(({ id, monto }) => ({ id, monto: -monto }))
  await agregarRenglon(cliente, primero, metodoPago ? undefined : permiso, [
    ...partes.map(una => parteRenglon(cliente, una, metodoPago ? undefined : permiso)),
    ...(rebaja ? [parteRenglon(cliente, rebaja, permiso)] : []),
    ...(metodoPago === METODO_SALDO_FAVOR
      ? [await aplicarSaldoFavor(deSaldo, cliente.idCliente, `Cinta · ${pago.grupo}`)]
      : []),
  ])
  await alTerminar(cinta)
  // Once all is paid its line is out of sight.
  if (metodoPago) {
    const abono = abonoDeRenglon({ ...pago, fecha: new Date() })
    const menos = descuento ? `, y ${formatearDinero(descuento)} de descuento` : ''
    const donde = resto ? `«${pago.grupo}» y «${resto.grupo}»` : `«${pago.grupo}»`
    const hecho = `Abono registrado en ${donde}: ${formatearDinero(-monto)}${menos}`
    // Of all that he owes: a subgroup that is paid isn't the account.
    const queda = cinta.total > 0.009 ? `Aún debe ${formatearDinero(cinta.total)}` : 'Ya no debe nada'
    abonoDicho = conEspera(`${hecho}. ${queda}.`)
    mostrarAviso('Abonos', abonoDicho, {
      accion: { etiqueta: 'Comprobante', alPresionar: () => comprobanteDeCinta(cliente, abono) },
    })
    void ofrecerComplementos([abonado!, ...partes])
  }
  return true
}

/** Collects a subgroup, or a part of it. */
export async function abonarSubgrupo(
  cinta: CintaCliente,
  cliente: Cliente,
  subgrupo: Pick<Subgrupo, 'nombre' | 'total'>,
): Promise<void> {
  const { nombre } = subgrupo
  const id = nuevoUuid()
  await buscar('ListaVentas').carga
  const pedido = await pedirAbono(nombre, cinta.porPagar(subgrupo))
  if (!pedido) return
  cinta.elegir(nombre)
  const { monto, descuento = 0, nota } = pedido
  const texto = monto ? `-${monto} abono ${nota}` : `-${descuento} descuento ${nota}`
  const renglon = { ...leerCargo(fecharCaptura(texto, new Date())), grupo: nombre, id }
  const hecho = monto
    ? await abonar(cinta, cliente, renglon, descuento)
    : await abonar(cinta, cliente, renglon, 0, '')
  if (typeof hecho === 'string') mostrarAviso('Cinta', hecho)
  else if (hecho && !monto) avisarHecho(`Descuento de ${formatearDinero(descuento)} en «${nombre}»`, 'Abonos')
}

/** A larger charge needs nobody's consent. Goods have left the stock: how many they were isn't changed by typing. */
export async function corregir(
  cinta: CintaCliente,
  cliente: Cliente,
  renglon: RenglonCinta,
  cargo: CargoCapturado,
): Promise<boolean | string> {
  const antes = renglon.monto - renglon.iva
  const { articulo, captura } = renglon
  const piezas = cantidadDeCaptura(cargo.texto, cargo.monto)
  if (articulo && piezas !== articulo.piezas && piezas !== cantidadDeCaptura(captura, antes))
    return 'Di primero cuántas piezas son: «Cambiar producto», en el menú del renglón'
  const permiso = cargo.monto < antes ? await permisoSinDinero(cliente, antes - cargo.monto) : 'no baja'
  if (!permiso) return false
  await corregirRenglon(renglon, cargo, permiso)
  await alTerminar(cinta)
  return true
}

/** What the user reads before a line goes. */
export function dichoAlQuitar(cliente: Cliente, renglon: RenglonCinta): string {
  const { monto, metodoPago, articulo, deNota } = renglon
  // Whoever has moved the wrong note here means to move it back: this way its money would be lost.
  if (deNota)
    return `${formatearDinero(monto)} de la venta ${deNota} ya no se cobrarán. Para regresarlos a esa venta, elimina el ajuste en sus abonos.`
  if (!metodoPago) {
    const regresan = articulo?.descontado ? ' Sus piezas regresan al inventario.' : ''
    return `«${textoRenglon(renglon)}» de ${formatearDinero(Math.abs(monto))} dejará de contar.${regresan}`
  }
  const [, descuento] = conSuDescuento(abonoDeRenglon(renglon))
  const quitado = (descuento?.montoDescuento ?? 0) - monto
  const debera = seDebeDeNuevo(quitado, pagadoDeMasEnCinta(cliente))
  const queSeDebe = debera
    ? `${formatearDinero(debera)} se volverán a deber${descuento ? ', con su descuento' : ''}.`
    : 'Su cinta sigue pagada: se había cobrado de más.'
  if (metodoPago === METODO_SALDO_FAVOR)
    return `${queSeDebe} ${formatearDinero(-monto)} regresan a su saldo a favor.`
  // He may have paid notes with it, too: they stay paid, and that money stays here.
  const dinero = porDevolver(forma => (forma === formaDeCobro(metodoPago) ? -monto : 0))
  const falta = otraCajaDe(renglon) ? '' : faltaEnCaja(enEfectivo(renglon))
  return `${queSeDebe} Devuélvele ${dinero}. ${falta}`.trim()
}

const enEfectivo = ({ monto, metodoPago }: RenglonCinta) => (metodoPago === 'EFECTIVO' ? -monto : 0)

export async function quitar(cliente: Cliente, renglon: RenglonCinta): Promise<void> {
  if (renglon.monto < 0 && (await eliminadoJunto(abonoDeRenglon(renglon), nombreVisible(cliente)))) return
  const acepta = await confirmar(
    renglon.metodoPago ? 'Quitar abono' : 'Quitar renglón',
    dichoAlQuitar(cliente, renglon),
    {
      confirmar: 'Quitar',
      destructiva: true,
    },
  )
  if (!acepta) return
  const devuelveOtraCaja = await elegirCajaQueDevuelve(renglon, enEfectivo(renglon))
  if (devuelveOtraCaja === undefined) return
  const permiso = renglon.metodoPago
    ? await pedirPermiso('acc.ventas.eliminar_abono', {
        titulo: 'Eliminar abono',
        lineas: [nombreVisible(cliente), formatearDinero(-renglon.monto)],
      })
    : await permisoSinDinero(cliente, renglon.monto)
  if (!permiso) return
  await quitarRenglon(renglon, permiso, { devuelveOtraCaja })
  avisos.retirar(abonoDicho)
}

/** What somebody paid on his tape, listed elsewhere: he may have been deleted since, and its line may be put away. */
export async function quitarPago({ idUuid, idCliente = 0 }: AbonoCobrado): Promise<void> {
  const cliente = buscar('ListaClientes').guardado(buscarLocalId('cliente', idCliente) ?? '')
  const renglon = cliente && (await leerRenglones(cliente)).find(({ id }) => id === idUuid)
  if (renglon) await quitar(cliente, renglon)
  else mostrarAviso('Abonos', 'Ese abono ya no está en su cinta.')
}

/** With its size and colour, where it has some, and its numbers; nothing when the user leaves that open. */
async function conVariante(
  articulo: Articulo,
  piezas: number,
  precioDe: PrecioDe,
  { descontar = true, conocida }: { descontar?: boolean; conocida?: VarianteProducto } = {},
): Promise<ArticuloElegido | undefined> {
  const variante = conocida ?? (await elegirVariante(articulo))
  if (variante === 'cancelada') return undefined
  const elegido = { articulo, piezas, variante, pagado: precioDe(articulo, piezas, variante) }
  if (!descontar) return { ...elegido, descontar }
  const dicho = await preguntarMercancia(articulo, piezas, {}, { sinVariante: true })
  return dicho && { ...elegido, series: dicho.series }
}

/** They may lie there for another customer. */
const permiteSacar = ({ articulo: { idUuid, nombre }, variante, piezas }: ArticuloElegido) =>
  permitePrometidas([{ articulo: idUuid, nombre, variante: variante?.idUuid, cantidad: piezas }])

/** The line of an article that was found by "3* tornillo". */
export async function anotarArticulo(
  cinta: CintaCliente,
  cliente: Cliente,
  articulo: Articulo,
  texto: string,
  id: string,
): Promise<boolean | string> {
  const precioDe = await preciosDelCliente(cliente.idUuid)
  // A code may be that of a size, or tell what the scale has weighed.
  const { cantidad, variante } = leerCodigo(texto)
  const conocida = variante?.idProducto === articulo.idUuid ? variante : undefined
  // Half a bulb is charged, and none leaves the stock.
  const descontar = salenPiezas(articulo, cantidad)
  const elegido = await conVariante(articulo, cantidad, precioDe, { conocida, descontar })
  if (!elegido) return false
  if (!(articulo.precioVenta > 0 || (elegido.variante?.precio ?? 0) > 0))
    return `«${articulo.nombre}» no tiene precio de venta`
  const falta = descontar && sinExistencia(elegido)
  if (falta) return falta
  if (descontar && !(await permiteSacar(elegido))) return false
  const cargo = leerCargo(fecharCaptura(capturaDeArticulo(elegido).texto, new Date()))
  cinta.alAnotar(id)
  // Under the line's own identity: pressed twice, the goods leave once.
  const { articulo: suyo, partes } = await sacarArticulo(elegido, id)
  await agregarRenglon(cliente, { ...cargo, grupo: cinta.destino, id, articulo: suyo }, undefined, partes)
  return true
}

/** Goods that were scanned on the tape. */
export const anotarEscaneado = (cinta: CintaCliente, cliente: Cliente, leido: string): Promise<void> =>
  escanearArticulo(
    'Producto del renglón',
    leido,
    async articulo => {
      const hecho = await anotarArticulo(cinta, cliente, articulo, leido, nuevoUuid())
      if (typeof hecho === 'string') mostrarAviso('Cinta', hecho)
    },
    { conServicios: true },
  )

/** "6*18 refresco" tells how many it is about; of "36 refresco" its price may. */
function piezasDe({ captura, monto, iva }: RenglonCinta, articulo: Articulo, precioDe: PrecioDe): number {
  const escritas = cantidadDeCaptura(captura, monto - iva)
  if (escritas !== 1 || articulo.esServicio) return escritas
  const pagado = precioDe(articulo)
  const porSuPrecio = pagado > 0 ? redondear3(monto / pagado) : 1
  return Number.isInteger(porSuPrecio) && porSuPrecio > 0 ? porSuPrecio : 1
}

/** Ties a typed line to goods, which leave the stock if they haven't yet; those of before come back. */
export async function ligar(cliente: Cliente, renglon: RenglonCinta): Promise<void> {
  const articulo = await elegirArticulo('Producto del renglón', '', { conServicios: true })
  const precioDe = await preciosDelCliente(cliente.idUuid)
  const dicho =
    articulo &&
    (await preguntarPiezas(articulo, piezasDe(renglon, articulo, precioDe), yaSacadas(renglon, { articulo })))
  if (!dicho) return
  const { piezas, descontar } = dicho
  const elegido = await conVariante(articulo, piezas, precioDe, { descontar })
  if (!elegido) return
  const regresan = yaSacadas(renglon, elegido)
  const falta = descontar && sinExistencia(elegido, regresan)
  if (falta) return mostrarAviso('Inventario', falta)
  const mas = redondear3(piezas - regresan)
  if (descontar && mas > 0 && !(await permiteSacar({ ...elegido, piezas: mas }))) return
  const precio = precioSinAlcanzar(renglon, elegido)
  const permiso =
    precio === undefined
      ? undefined
      : await pedirPermiso('acc.ventas.precio_bajo_catalogo', {
          lineas: [
            `${elegido.articulo.nombre} en una cinta`,
            `${formatearDinero(precio)} → ${formatearDinero(renglon.monto)}`,
          ],
        })
  if (precio !== undefined && !permiso) return
  await ligarArticulo(renglon, elegido, permiso)
  avisarHecho(
    descontar
      ? `${articulo.nombre}: −${formatearCantidad(piezas)} en inventario`
      : `${articulo.nombre} ligado, sin descontar inventario`,
  )
}

export async function desligar(renglon: RenglonCinta): Promise<void> {
  const nombre = articuloDe(renglon)?.nombre ?? 'el producto'
  const { articulo } = renglon
  const regresan = articulo?.descontado
    ? `Se regresan ${formatearCantidad(articulo.piezas)} al inventario.`
    : 'El inventario no cambia.'
  if (await confirmar('Desligar producto', `¿Desligar «${nombre}»? ${regresan}`, { confirmar: 'Desligar' }))
    await ligarArticulo(renglon)
}
