import { exigirBase } from '#data/database/BaseLocal'
import { uuidDeNombre } from '#data/database/ids'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { RegistrosConfiguracion } from '#data/records/RegistrosConfiguracion'
import { buscar, buscarOpcional, obtener } from '#registry'
import { fechaIso } from '#ui/text/formato'
import { diaDeRenglon, leerCargo } from '../tape/leerCargo'
import { agregarRenglon } from '../tape/renglones'
import { cargosEntre, primerCargo, type RitmoCargo, siguienteCargo } from './fechasCargo'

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
  frecuencia: columna.opcion(['MENSUAL', 'SEMANAL']),
  diaMes: columna.numero('dia_mes'),
  diaSemana: columna.numero('dia_semana'),
  /** Days as "2026-03-05"; no end where that is empty. */
  inicio: columna.texto(),
  fin: columna.texto(),
  /** Dates that are left out, parted by blanks. */
  saltados: columna.texto(),
  cancelado: columna.siNo(),
  creo: columna.texto(),
}

/** The same amount, charged to a customer every week or month without anybody doing anything. */
export type CargoAuto = RegistroDe<typeof COLUMNAS>

export class ListaCargosAuto extends RegistrosConfiguracion<CargoAuto> {
  constructor() {
    super({
      entrada: 'cobranza.cargo',
      tipo: 'cargo_auto',
      nombre: ({ concepto, captura }) => concepto || captura,
      ...describir(COLUMNAS),
    })
  }
}

export const obtenerCargosAuto = (): ListaCargosAuto =>
  obtener('ListaCargosAuto', () => new ListaCargosAuto())

const DIAS = ['lunes', 'martes', 'miércoles', 'jueves', 'viernes', 'sábado', 'domingo']
export const textoFrecuencia = ({ frecuencia, diaMes, diaSemana }: RitmoCargo): string =>
  frecuencia === 'SEMANAL' ? `Semanal, ${DIAS[diaSemana - 1]}` : `Mensual, día ${diaMes}`

const fechaDe = (iso: string): Date => new Date(`${iso}T00:00`)

/** Two tills that charge the same day write the same line; one that was taken away stays away. */
const idDeCargo = ({ idUuid }: CargoAuto, fecha: Date) =>
  uuidDeNombre(`cargo_auto:${idUuid}:${fechaIso(fecha)}`)

async function escritos(ids: readonly string[]): Promise<ReadonlySet<string>> {
  const filas = await exigirBase().consultar<{ id: string }>(
    'SELECT id FROM libro WHERE id IN (SELECT value FROM json_each(?))',
    [JSON.stringify(ids)],
  )
  return new Set(filas.map(({ id }) => id))
}

/** The day by the clock of the cloud, where it has told its time: one till may live in another year. */
export const hoySeguro = (): Date =>
  new Date(Date.now() + (buscarOpcional('MonitorConexion')?.desfaseReloj ?? 0))

/** Whether it will be charged again: it may have ended, or its customer is gone. */
export const sigue = ({ cancelado, fin, cliente }: CargoAuto): boolean =>
  !cancelado &&
  (!fin || fin >= fechaIso(hoySeguro())) &&
  buscar('ListaClientes').porUuid(cliente) !== undefined

/** Dates of a charge that have come and aren't on the tape yet. */
async function pendientesDe(cargo: CargoAuto, hasta: Date): Promise<Date[]> {
  const fin = cargo.fin && fechaDe(cargo.fin) < hasta ? fechaDe(cargo.fin) : hasta
  const fechas = cargosEntre(cargo, fechaDe(cargo.inicio), fin).filter(
    fecha => !cargo.saltados.includes(fechaIso(fecha)),
  )
  const ya = await escritos(fechas.map(fecha => idDeCargo(cargo, fecha)))
  return fechas.filter(fecha => !ya.has(idDeCargo(cargo, fecha)))
}

/** The next date on which it will be charged; nothing after its end. */
export async function proximoCargo(cargo: CargoAuto): Promise<Date | undefined> {
  if (!sigue(cargo)) return undefined
  const hoy = hoySeguro()
  const inicio = fechaDe(cargo.inicio)
  let fecha = primerCargo(cargo, new Date(Math.max(+inicio, +hoy)))
  // Sixty may have been charged ahead.
  for (let vez = 0; vez < 60; vez++) {
    if (cargo.fin && fecha > fechaDe(cargo.fin)) return undefined
    const ya = await escritos([idDeCargo(cargo, fecha)])
    if (!ya.size && !cargo.saltados.includes(fechaIso(fecha))) return fecha
    fecha = siguienteCargo(cargo, fecha)
  }
  return undefined
}

export async function cobrarFecha(cargo: CargoAuto, fecha: Date): Promise<void> {
  const cliente = buscar('ListaClientes').porUuid(cargo.cliente)
  if (!cliente) throw new Error('Ese cliente ya no está en la lista.')
  const { texto } = leerCargo(cargo.captura)
  await agregarRenglon(cliente, {
    id: idDeCargo(cargo, fecha),
    monto: cargo.monto,
    concepto: `${cargo.concepto} ${diaDeRenglon(fecha)}`.trim(),
    texto,
    grupo: cargo.grupo,
    cargoAuto: cargo.idUuid,
  })
}

/** More at once than that look like a wrong clock or a shop that was closed for long: somebody is asked. */
const DE_GOLPE = 40

/** Charges all that has fallen due, once. The answer is how many there were. */
export async function cobrarVencidos(seguro: (cuantos: number) => Promise<boolean>): Promise<number> {
  const [lista, clientes] = [obtenerCargosAuto(), buscar('ListaClientes')]
  await Promise.all([lista.carga, clientes.carga])
  const hoy = hoySeguro()
  const debidos: [CargoAuto, Date][] = []
  for (const cargo of lista.todos)
    if (!cargo.cancelado && clientes.porUuid(cargo.cliente))
      for (const fecha of await pendientesDe(cargo, hoy)) debidos.push([cargo, fecha])
  if (debidos.length > DE_GOLPE && !(await seguro(debidos.length))) return 0
  for (const [cargo, fecha] of debidos) await cobrarFecha(cargo, fecha)
  return debidos.length
}
