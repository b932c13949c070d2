/** What a customer paid of several notes, and of his tape, with one press: taken back with one, too. */
import type { Permiso } from '#business/consent/pedirPermiso'
import { type AbonoCobrado, type AbonoVenta, efectoEnSaldo, estaAnulado } from '#business/document/AbonoVenta'
import { buscarLocalId } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import { deUnoEnUno } from '#data/records/deUnoEnUno'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { unirPartes } from '#data/records/Registros'
import { registrarOperacion } from '#data/sync/operaciones'
import { idDeResto, quitarPagosCinta } from '#features/accounts/pagarCinta'
import { buscar } from '#registry'
import { formatearDinero } from '#ui/text/formato'
import { alAnular, CON_COMPLEMENTO, complementoTimbrado } from '../changes/anularAbono'
import { encargarDevolucion } from '../changes/cajaQueDevuelve'

/** Their UUIDs follow from that press: what is typed for a single note, here or elsewhere, has one of its own. */
const conUuidPropio = ({ idUuid }: AbonoCobrado) => idUuid[14] !== '5'
const esPago = ({ abono }: AbonoCobrado) => abono.tipoMovimiento.toUpperCase() !== 'AJUSTE'
const vale = (pago: AbonoCobrado) => esPago(pago) && !estaAnulado(pago.abono)
const esParte = (pago: AbonoCobrado) => !conUuidPropio(pago) && vale(pago)

const msDe = ({ abono }: AbonoCobrado) => abono.fechaAbono?.getTime() ?? 0

/** One payment on a tape may stand there in parts, one for each invoice: only the first has a UUID of its own. */
const esDeUnAbono = (pago: AbonoCobrado): boolean =>
  buscar('ListaVentas').abonos.some(
    otro =>
      !otro.uuidVenta &&
      otro.idCliente === pago.idCliente &&
      conUuidPropio(otro) &&
      esPago(otro) &&
      Math.abs(msDe(otro) - msDe(pago)) < 1000,
  )

/** What was typed as one payment on a tape, and paid an old balance, too. */
function conSuResto(pago: AbonoCobrado): readonly AbonoCobrado[] {
  const { abonos } = buscar('ListaVentas')
  const deCinta = abonos.filter(
    otro => !otro.uuidVenta && otro.idCliente === pago.idCliente && Math.abs(msDe(otro) - msDe(pago)) < 1000,
  )
  const entero = deCinta.flatMap(primero => {
    const resto = deCinta.find(({ idUuid }) => idUuid === idDeResto(primero.idUuid))
    return resto ? [[primero, resto]] : []
  })
  return (
    entero.find(partes => partes.some(({ idUuid }) => idUuid === pago.idUuid) && partes.every(vale)) ?? []
  )
}

/** This payment with all others of its press; alone where it was the only one. */
export function pagadoJunto({ idUuid }: Pick<AbonoVenta, 'idUuid'>): readonly AbonoCobrado[] {
  const ventas = buscar('ListaVentas')
  const pago = ventas.abono(idUuid)
  const entero = pago && !pago.uuidVenta ? conSuResto(pago) : []
  if (entero.length) return entero
  if (!pago || !esParte(pago)) return pago ? [pago] : []
  const juntos = ventas.abonos.filter(
    otro => msDe(otro) === msDe(pago) && otro.idCliente === pago.idCliente && esParte(otro),
  )
  // A payment on a note and its discount go together by themselves.
  const deVarias = juntos.some(({ uuidVenta }) => uuidVenta !== pago.uuidVenta)
  return deVarias || !(pago.uuidVenta || esDeUnAbono(pago)) ? juntos : [pago]
}

/** By how much he owes more without them. */
export const sumarPagado = (pagos: readonly AbonoCobrado[]): number =>
  redondear2(pagos.reduce((suma, { abono }) => suma - efectoEnSaldo(abono), 0))

/** Takes all of it back, or nothing. */
export const anularJuntos = deUnoEnUno(
  async (
    pagos: readonly AbonoCobrado[],
    permiso: Permiso<'acc.ventas.eliminar_abono'>,
    /** The money comes out of the drawer that it went into, at another till. */
    { devuelveOtraCaja = false } = {},
  ): Promise<void> => {
    const ventas = buscar('ListaVentas')
    await ventas.carga
    const vivos = pagos.flatMap(({ idUuid }) => ventas.abono(idUuid) ?? []).filter(vale)
    const [primero] = vivos
    if (!primero || vivos.length < pagos.length)
      throw new ErrorExplicado('Una parte ya se había eliminado. Revisa sus abonos otra vez.')
    if (vivos.some(({ abono }) => complementoTimbrado(abono))) throw new ErrorExplicado(CON_COMPLEMENTO)
    // He may have been deleted once he owed nothing.
    const idUuid = buscarLocalId('cliente', primero.idCliente ?? 0) ?? ''
    const deCinta = vivos.flatMap(({ uuidVenta, idUuid }) => (uuidVenta ? [] : idUuid))
    const partes = vivos
      .filter(({ uuidVenta }) => uuidVenta)
      .map(({ abono, folioVenta }) =>
        alAnular([abono], folioVenta, permiso, {
          enCaja: !devuelveOtraCaja,
          devuelve: devuelveOtraCaja ? encargarDevolucion(abono) : {},
        }),
      )
    await registrarOperacion({
      tipo: 'venta.abono',
      registro: primero.idUuid,
      descripcion: `Eliminar liquidación ${formatearDinero(sumarPagado(vivos))}`,
      ...unirPartes([
        ...partes,
        ...(deCinta.length ? await quitarPagosCinta({ idUuid }, deCinta, permiso, { devuelveOtraCaja }) : []),
      ]),
    })
  },
)
