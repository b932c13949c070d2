/*
 * Keeps the sheet that a driver opens for a vehicle each day, and the faults reported on it. Who
 * may open a sheet hangs on the assignments of `ListaAsignaciones`, and opening one also carries
 * the odometer reading over to the vehicle in `ListaUnidades`. Faults point to a sheet by its
 * UUID, not to a vehicle, so those of a vehicle are found through its sheets. Both lists go by
 * `diaLocal` for the day and `horaComun` for the moment.
 */
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { uuidDerivado } from '#data/database/ids'
import { columna, describir, enEntrada, type RegistroDe } from '#data/records/columna'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { tienePermiso } from '#nav/access/permisos'
import { obtener } from '#registry'
import { fechaCorta } from '#ui/text/formato'
import { diaLocal } from './diaLocal'
import { horaComun } from './horaComun'
import { obtenerListaAsignaciones } from './ListaAsignaciones'
import { obtenerListaUnidades } from './ListaUnidades'

declare module '#registry' {
  interface Servicios {
    ListaHojasDia: ListaHojasDia
    ListaFallos: ListaFallos
  }
}

const COLUMNAS = {
  dia: columna.dia('fecha'),
  unidad: columna.referencia('id_unidad'),
  chofer: columna.referencia('id_usuario'),
  odometroKm: columna.numero('odometro_km'),
  combustible: columna.numeroOpcional('combustible_pct'),
  aceiteOk: columna.siUsual('aceite_ok'),
  refrigeranteOk: columna.siUsual('refrigerante_ok'),
  observaciones: columna.texto(),
  estado: columna.clave('ABIERTA'),
  abierta: columna.fecha('abierto_en'),
}

/** One driver's day with one vehicle. */
export type HojaDia = RegistroDe<typeof COLUMNAS>

/** Nobody has to close it: its day does. */
export const hojaAbierta = ({ dia, estado }: HojaDia): boolean =>
  dia === diaLocal() && estado.toUpperCase() === 'ABIERTA'

/**
 * What the caller fills in; `abrir` sets day, state and opening time itself.
 */
type DatosHoja = Pick<
  HojaDia,
  'unidad' | 'chofer' | 'odometroKm' | 'combustible' | 'aceiteOk' | 'refrigeranteOk' | 'observaciones'
>

/**
 * Either permission is enough. `abrir` lets such a person open a sheet for somebody else, or for a
 * vehicle that he doesn't have.
 */
export const administraFlota = (): boolean =>
  tienePermiso('pag.flota.unidades') || tienePermiso('acc.flota.asignar')

export class ListaHojasDia extends RegistrosNube<HojaDia> {
  constructor() {
    super({
      tabla: 'flota_hojas_dia',
      tipo: 'hoja_flota',
      titulo: 'Hoja del día',
      nombre: ({ dia }) => `Hoja del ${fechaCorta(dia)}`,
      sinNumero: true,
      ...describir(COLUMNAS),
      claves: { dia: ({ dia }) => [dia] },
    })
  }

  /** In the order in which they were opened. */
  delDia(dia: string): HojaDia[] {
    // Sheets without an opening time count as 0 and come first, so `findLast` in the methods below
    // prefers one that has a time.
    return this.por('dia', dia).sort((a, b) => Number(a.abierta ?? 0) - Number(b.abierta ?? 0))
  }

  /** The one that he drives by now. */
  abiertaDe(persona: string): HojaDia | undefined {
    return this.delDia(diaLocal()).findLast(hoja => hoja.chofer === persona && hojaAbierta(hoja))
  }

  /** The vehicle that somebody has now, and his sheet for it: who changes at noon opens another one. */
  deHoy(persona: string): { unidad: string; hoja?: HojaDia } {
    // Empty when he has no vehicle. A vehicle without `hoja` means that he has yet to open its
    // sheet: given the moto at noon after a morning with the van, he gets the moto and no sheet
    // here, while `abiertaDe` still returns the van's.
    const unidad = obtenerListaAsignaciones().unidadDe(persona)
    const hoja = this.delDia(diaLocal()).findLast(
      otra => otra.chofer === persona && otra.unidad === unidad && hojaAbierta(otra),
    )
    return { unidad, hoja }
  }

  async abrir(datos: DatosHoja): Promise<HojaDia> {
    const { yo } = obtenerListaUsuarios()
    // A driver opens a sheet just for himself, and just while the vehicle is assigned to him
    // today.
    const suya = datos.chofer === yo && obtenerListaAsignaciones().choferDe(datos.unidad) === yo
    if (!suya && !administraFlota())
      throw new ErrorExplicado('Esa unidad la tiene alguien más. Pide que te la asignen.')
    const dia = diaLocal()
    // Vehicle, day and driver make the id, so opening again updates the same sheet, while a second
    // driver of that day gets his own.
    const idUuid = uuidDerivado('hoja_flota', datos.unidad, dia, datos.chofer)
    const visto = this.porUuid(idUuid)
    // Opening again keeps the first time: a sheet opened at 8:00 and sent again at 9:00 stays at
    // 8:00, and so keeps its place in `delDia`.
    const abierta = visto?.abierta ?? new Date(horaComun())
    const unidades = obtenerListaUnidades()
    // The vehicle must be loaded before it is looked up, or its odometer would be left as it was.
    await unidades.carga
    const unidad = unidades.porUuid(datos.unidad)
    // Later spreads win: `nuevo` gives the defaults, `datos` the caller's values, and day, state
    // and time come last. For an unknown vehicle the third argument is undefined, and the sheet is
    // saved without an odometer change.
    return this.guardar(
      { ...this.nuevo({ idUuid }), ...datos, dia, estado: 'ABIERTA', abierta },
      visto,
      // The latest reading is the vehicle's own.
      unidad && unidades.cambio({ ...unidad, odometroKm: datos.odometroKm }, unidad),
    )
  }
}

export const SEVERIDADES = { BAJA: 'Baja', MEDIA: 'Media', ALTA: 'Alta' } as const
export type Severidad = keyof typeof SEVERIDADES

const COLUMNAS_FALLO = {
  hoja: columna.referencia('id_hoja'),
  titulo: columna.texto(),
  descripcion: columna.texto(),
  severidad: columna.opcion(['MEDIA', 'BAJA', 'ALTA']),
  registrado: columna.fecha('registrado_en'),
  ...enEntrada({
    /** Who reported it, perhaps from the office. */
    reporto: columna.referencia('id_usuario'),
  }),
}

/** What went wrong with a vehicle on the road. */
export type Fallo = RegistroDe<typeof COLUMNAS_FALLO>

export class ListaFallos extends RegistrosNube<Fallo> {
  constructor() {
    super({
      tabla: 'flota_hoja_fallos',
      aparte: 'flota.fallo',
      tipo: 'fallo_flota',
      titulo: 'Fallo de unidad',
      nombre: ({ titulo }) => titulo,
      sinNumero: true,
      ...describir(COLUMNAS_FALLO),
      claves: { hoja: ({ hoja }) => [hoja] },
    })
  }

  /** The latest first. */
  deHojas(hojas: readonly HojaDia[]): Fallo[] {
    // `flatMap` makes a new array, so sorting it leaves the lists behind `por` as they are. Faults
    // without a date go last.
    return hojas
      .flatMap(({ idUuid }) => this.por('hoja', idUuid))
      .sort((a, b) => Number(b.registrado ?? 0) - Number(a.registrado ?? 0))
  }

  /** Of all drivers that the vehicle had today. */
  deHoy(unidad: string): Fallo[] {
    const hojas = obtenerListaHojasDia().delDia(diaLocal())
    // Closed sheets count too, so the afternoon's driver sees what the morning's reported.
    return this.deHojas(hojas.filter(hoja => hoja.unidad === unidad))
  }

  async reportar(hoja: HojaDia, datos: Pick<Fallo, 'titulo' | 'descripcion' | 'severidad'>): Promise<Fallo> {
    // Yesterday's sheet is refused even if its state still says ABIERTA, as `hojaAbierta` also
    // compares the day.
    if (!hojaAbierta(hoja)) throw new ErrorExplicado('Esa hoja ya se cerró: solo se puede leer.')
    const registrado = new Date(horaComun())
    // The reporter is whoever is using the app, who need not be the sheet's driver.
    const reporto = obtenerListaUsuarios().yo
    return this.guardar(this.nuevo({ ...datos, hoja: hoja.idUuid, registrado, reporto }))
  }
}

export const obtenerListaHojasDia = (): ListaHojasDia => obtener('ListaHojasDia', () => new ListaHojasDia())
export const obtenerListaFallos = (): ListaFallos => obtener('ListaFallos', () => new ListaFallos())
