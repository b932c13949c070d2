import type { Permiso } from '#business/consent/pedirPermiso'
import { nombreVisible } from '#business/customer/textosCliente'
import { exigirBase } from '#data/database/BaseLocal'
import { uuidDeNombre } from '#data/database/ids'
import { inicioDelDia, isoUtc } from '#data/database/tiempo'
import { redondear2 } from '#data/database/valores'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { deUnoEnUno, turnoDeCuentas } from '#data/records/deUnoEnUno'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { unirPartes } from '#data/records/Registros'
import { RegistrosConfiguracion } from '#data/records/RegistrosConfiguracion'
import { horaDeNube } from '#data/sync/MonitorConexion'
import { registrarOperacion } from '#data/sync/operaciones'
import { buscar, obtener } from '#registry'
import { fechaIso, formatearDinero } from '#ui/text/formato'
import { mismoNombre, obtenerSubgrupos } from '../ListaSubgrupos'
import { exigirLibres } from '../tape/candado'
import { diaDeRenglon, leerCargoCapturado } from '../tape/leerCargo'
import { ivaDe, leerRenglones, type RenglonCinta, seSumaIva } from '../tape/RenglonCinta'
import { parteRenglon } from '../tape/renglones'
import { cargosEntre, primerCargo, type RitmoCargo } from './fechasCargo'

declare module '#registry' {
  interface Servicios {
    ListaCargosAuto: ListaCargosAuto
  }
}

const COLUMNAS = {
  /** UUID of the customer. */
  cliente: columna.referencia(),
  /** The subgroup of his tape. */
  grupo: columna.texto(),
  monto: columna.numero(),
  concepto: columna.texto(),
  /** As it was typed: "300 renta". */
  captura: columna.texto(),
  /** VAT comes on top, as was chosen for its subgroup: a till that has no line of that yet knows it from here. */
  conIva: columna.siNo('con_iva'),
  /** When that was chosen, as a subgroup keeps it. */
  ivaDesde: columna.texto('iva_desde'),
  frecuencia: columna.opcion(['MENSUAL', 'SEMANAL']),
  diaMes: columna.numero('dia_mes'),
  diaSemana: columna.numero('dia_semana'),
  /** Days as "2026-03-05"; no end where that is empty. */
  inicio: columna.texto(),
  fin: columna.texto(),
  /** Dates that are left out, parted by blanks. */
  saltados: columna.texto(),
  cancelado: columna.siNo(),
  /** Its subgroup was deleted: nothing is charged until somebody says where it goes on. */
  pausado: columna.siNo(),
  creo: columna.texto(),
}

/** The same amount, charged to a customer every week or month without anybody doing anything. */
export type CargoAuto = RegistroDe<typeof COLUMNAS>

export class ListaCargosAuto extends RegistrosConfiguracion<CargoAuto> {
  constructor() {
    super({
      entrada: 'cobranza.cargo',
      tipo: 'cargo_auto',
      titulo: 'Cargo automático',
      nombre: ({ concepto, captura }) => concepto || captura,
      ...describir(COLUMNAS),
    })
  }
}

export const obtenerCargosAuto = (): ListaCargosAuto =>
  obtener('ListaCargosAuto', () => new ListaCargosAuto())

const DIAS = ['lunes', 'martes', 'miércoles', 'jueves', 'viernes', 'sábado', 'domingo']
export const textoFrecuencia = ({ frecuencia, diaMes, diaSemana }: RitmoCargo): string =>
  frecuencia === 'SEMANAL'
    ? `Semanal, ${DIAS[Math.min(Math.max(diaSemana, 1), 7) - 1]}`
    : `Mensual, día ${diaMes}`

const fechaDe = (iso: string): Date => new Date(`${iso}T00:00`)

/** Two tills that charge the same day write the same line; one that was taken away stays away. */
const idDeCargo = ({ idUuid }: CargoAuto, fecha: Date) =>
  uuidDeNombre(`cargo_auto:${idUuid}:${fechaIso(fecha)}`)

type Escrito = 'vive' | 'quitado' | 'deshecho'

/** What became of these lines; nothing where they were never written. */
async function escritos(ids: readonly string[]): Promise<ReadonlyMap<string, Escrito>> {
  const filas = await exigirBase().consultar<{ id: string; estado: Escrito }>(
    `SELECT l.id, iif(s.json ->> '$.deshecho', 'deshecho', iif(l.vale, 'vive', 'quitado')) estado
     FROM libro l LEFT JOIN sync_hecho s ON s.tabla = 'abonos' AND s.id = l.id
     WHERE l.id IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(ids)],
  )
  return new Map(filas.map(({ id, estado }) => [id, estado]))
}

export const hoySeguro = (): Date => new Date(horaDeNube())

/** That day, or today where it is over. */
export const desdeHoy = (inicio: string): Date =>
  new Date(Math.max(+fechaDe(inicio) || 0, hoySeguro().setHours(0, 0, 0, 0)))

/** Who was deleted may still be here for what he owes: nothing is added to that. */
const estaCliente = (uuid: string): boolean => buscar('ListaClientes').porUuid(uuid)?.borradoEn === ''

/** Whether it goes on by its days, see `AgendaCargos.sigue`: it may have ended, or its customer is gone. */
export const sigue = ({ cancelado, pausado, fin, cliente, ...ritmo }: CargoAuto): boolean =>
  !cancelado &&
  !pausado &&
  (!fin || primerCargo(ritmo, desdeHoy(ritmo.inicio)) <= fechaDe(fin)) &&
  estaCliente(cliente)

/** Somebody has to say where it goes on; one that has ended meanwhile needs no place any more. */
export const esperaSubgrupo = (cargo: CargoAuto): boolean =>
  cargo.pausado && sigue({ ...cargo, pausado: false })

/** Taken away once, a date is never charged again; one that was only undone is. */
const porCobrar = (estado: Escrito | undefined) => estado === undefined || estado === 'deshecho'

async function leerFechas(cargo: CargoAuto, fechas: readonly Date[]) {
  const posibles = fechas.filter(fecha => !cargo.saltados.includes(fechaIso(fecha)))
  const ya = await escritos(posibles.map(fecha => idDeCargo(cargo, fecha)))
  return posibles.map(fecha => ({ fecha, estado: ya.get(idDeCargo(cargo, fecha)) }))
}

/** Dates of a charge that have come and aren't on the tape yet. */
async function pendientesDe(cargo: CargoAuto, hasta: Date): Promise<Date[]> {
  const fin = cargo.fin && fechaDe(cargo.fin) < hasta ? fechaDe(cargo.fin) : hasta
  // One that says no beginning has its next dates, as `desdeHoy` tells, and no past.
  const inicio = cargo.inicio ? fechaDe(cargo.inicio) : hasta
  const leidas = await leerFechas(cargo, cargosEntre(cargo, inicio, fin))
  return leidas.flatMap(({ fecha, estado }) => (porCobrar(estado) ? fecha : []))
}

/** As many as can be charged at once. */
export const MAXIMO_ADELANTO = 60
/** Nobody has more dates charged ahead or left out. */
const HORIZONTE = 500

export interface AgendaCargo {
  /** Dates that are still to be charged, today's first: fewer than asked for where it ends before. */
  readonly proximos: readonly Date[]
  /** Dates after today that stand on the tape already. */
  readonly adelantados: readonly Date[]
}

/** What is to come of a charge: its next so many dates, and what was charged ahead. */
export async function leerAgenda(cargo: CargoAuto, cuantos = 1): Promise<AgendaCargo> {
  const hoy = inicioDelDia(hoySeguro())
  const desde = desdeHoy(cargo.inicio)
  const fin = cargo.fin ? fechaDe(cargo.fin) : new Date(desde.getFullYear() + 50, 0, 1)
  // Mostly the first ones tell it.
  for (let ventana = cuantos + 4; ; ventana = HORIZONTE) {
    const fechas = cargosEntre(cargo, desde, fin, ventana)
    const leidas = await leerFechas(cargo, fechas)
    const proximos = leidas.flatMap(({ fecha, estado }) => (porCobrar(estado) ? fecha : []))
    if (proximos.length >= cuantos || fechas.length < ventana || ventana === HORIZONTE)
      return {
        proximos: sigue(cargo) ? proximos.slice(0, cuantos) : [],
        adelantados: leidas.flatMap(({ fecha, estado }) => (estado === 'vive' && fecha > hoy ? fecha : [])),
      }
  }
}

export const proximoCargo = async (cargo: CargoAuto): Promise<Date | undefined> =>
  (await leerAgenda(cargo)).proximos[0]

/** "5 ene", with its year where that isn't this one. */
const textoFecha = (fecha: Date) =>
  fecha.getFullYear() === hoySeguro().getFullYear()
    ? diaDeRenglon(fecha)
    : `${diaDeRenglon(fecha)} ${fecha.getFullYear()}`

/** What was last chosen for a subgroup: here, or at another till, as its charges tell. Those of before don't say when. */
export function ivaElegido(
  cliente: string,
  grupo: string,
): Pick<CargoAuto, 'conIva' | 'ivaDesde'> | undefined {
  const propio = obtenerSubgrupos().llamado(cliente, grupo)
  const cargos = obtenerCargosAuto().todos.filter(
    cargo => cargo.cliente === cliente && mismoNombre(cargo.grupo, grupo) && !cargo.cancelado,
  )
  return [...(propio ? [propio] : []), ...cargos].reduce<ReturnType<typeof ivaElegido>>(
    (elegido, otro) =>
      !elegido || otro.ivaDesde > elegido.ivaDesde || (otro.ivaDesde === elegido.ivaDesde && otro.conIva)
        ? otro
        : elegido,
    undefined,
  )
}

export async function llevaIvaEncima({
  cliente,
  grupo,
}: Pick<CargoAuto, 'cliente' | 'grupo'>): Promise<boolean> {
  const [renglones] = await Promise.all([
    leerRenglones({ idUuid: cliente }),
    obtenerSubgrupos().carga,
    obtenerCargosAuto().carga,
  ])
  return seSumaIva(
    renglones.filter(uno => mismoNombre(uno.grupo, grupo)),
    ivaElegido(cliente, grupo),
  )
}

/** What it adds to the debt each time, with the VAT that its subgroup puts on top. */
export const importeDeCargo = async (cargo: CargoAuto): Promise<number> =>
  redondear2(cargo.monto + ((await llevaIvaEncima(cargo)) ? ivaDe(cargo.monto) : 0))

/**
 * Writes a line for each of these dates that has none yet, all or none; the answer is how many. Each has an identity of its own: what one
 * till charges ahead another one that is offline doesn't charge once more on its day.
 */
async function anotarFechas(cargo: CargoAuto, fechas: readonly Date[]): Promise<number> {
  const cliente = buscar('ListaClientes').porUuid(cargo.cliente)
  if (!cliente) throw new ErrorExplicado('Ese cliente ya no está en la lista.')
  const [leidas, conIva] = await Promise.all([leerFechas(cargo, fechas), llevaIvaEncima(cargo)])
  const nuevas = leidas.filter(({ estado }) => porCobrar(estado))
  if (!nuevas.length) return 0
  const importe = cargo.monto + (conIva ? ivaDe(cargo.monto) : 0)
  const ids = nuevas.map(({ fecha }) => idDeCargo(cargo, fecha))
  // "2x15" is a sum only while no day stands behind it.
  const { texto } = leerCargoCapturado(cargo.captura) ?? { texto: cargo.captura.trim() }
  const partes = nuevas.map(({ fecha, estado }, i) =>
    parteRenglon(cliente, {
      id: ids[i]!,
      monto: cargo.monto,
      concepto: `${cargo.concepto} ${textoFecha(fecha)}`.trim(),
      // Whoever puts the line right keeps its day.
      texto: `${texto} ${textoFecha(fecha)}`,
      grupo: cargo.grupo,
      cargoAuto: cargo.idUuid,
      deNuevo: estado === 'deshecho',
      conIva,
    }),
  )
  await registrarOperacion({
    tipo: 'cliente.cargo',
    ...(nuevas.length === 1 && { uuid: ids[0] }),
    registro: ids[0],
    descripcion: `Cargo automático ${formatearDinero(importe * nuevas.length)} · ${nombreVisible(cliente)}`,
    ...unirPartes(partes),
  })
  return nuevas.length
}

/** Charges these dates today, as somebody asked for. */
export const cobrarFechas = deUnoEnUno(async (cargo: CargoAuto, fechas: readonly Date[]): Promise<void> => {
  if (!(await anotarFechas(cargo, fechas))) throw new ErrorExplicado('Ese cargo ya se había anotado.')
})

/** The lines of dates that are still to come. */
export async function leerAdelanto(cargo: CargoAuto): Promise<readonly RenglonCinta[]> {
  const { adelantados } = await leerAgenda(cargo)
  const ids = new Set(adelantados.map(fecha => idDeCargo(cargo, fecha)))
  return (await leerRenglones({ idUuid: cargo.cliente })).filter(({ id }) => ids.has(id))
}

/** Takes back what was charged ahead: those dates will be charged when they come. */
export const deshacerAdelanto = deUnoEnUno(
  async (cargo: CargoAuto, _permiso: Permiso<'acc.ventas.ajustar_saldo'>): Promise<number> => {
    const renglones = await leerAdelanto(cargo)
    if (!renglones.length) throw new ErrorExplicado('Ese adelanto ya se había deshecho.')
    await exigirLibres(renglones)
    await registrarOperacion({
      tipo: 'cliente.cargo',
      registro: renglones[0]!.id,
      descripcion: `Deshacer adelanto de ${cargo.concepto || cargo.captura}`,
      filas: renglones.map(({ id }) => ({
        tabla: 'abonos',
        id,
        campos: { borrado_en: isoUtc(), deshecho: true },
      })),
    })
    return renglones.length
  },
)

/**
 * More dates at once than that, beside the one that each charge has today, look like a wrong clock or a shop that was closed for long:
 * somebody is asked. Fifty rents on the first of a month are just fifty rents.
 */
const DE_GOLPE = 40

/** Charges all that has fallen due, once. The answer is how many there were. */
export async function cobrarVencidos(seguro: (cuantos: number) => Promise<boolean>): Promise<number> {
  const lista = obtenerCargosAuto()
  await Promise.all([lista.carga, buscar('ListaClientes').carga])
  const hoy = hoySeguro()
  const debidos: [CargoAuto, Date][] = []
  for (const cargo of lista.todos)
    if (!cargo.cancelado && !cargo.pausado && estaCliente(cargo.cliente))
      for (const fecha of await pendientesDe(cargo, hoy)) debidos.push([cargo, fecha])
  const cargos = new Set(debidos.map(([cargo]) => cargo))
  if (debidos.length - cargos.size > DE_GOLPE && !(await seguro(debidos.length))) return 0
  let cuantos = 0
  for (const cargo of cargos) {
    const fechas = debidos.flatMap(([uno, fecha]) => (uno === cargo ? fecha : []))
    cuantos += await turnoDeCuentas(() => anotarFechas(cargo, fechas))
  }
  return cuantos
}
