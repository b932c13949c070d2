/*
 * Holds the state and actions behind a console that lists what this device noted about the current
 * user's positions, one day at a time. Opening it reads the day from the diary and then merges
 * table changes as they come; choosing a day, clearing and comparing lead back to the same read.
 * Clearing stores just the highest entry id per day in the preferences, and both the read and the
 * live merge drop what lies at or below it. A comparison, while set, replaces the list in the
 * copied and shared text, but not in the CSV.
 */
import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { mensajeDeError } from '#data/cloud/errores'
import { idDispositivo } from '#data/cloud/idDispositivo'
import { leerJson, leerObjeto, leerRealFlexible } from '#data/database/valores'
import { alCambiarTabla } from '#data/sync/Cambios'
import { plataforma } from '#platform/Plataforma'
import { ErrorUbicacion } from '#platform/Ubicacion'
import { avisarHecho, copiarTexto, mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { entregarArchivo } from '#ui/files/entregarArchivo'
import { escribirCsv, TIPO_CSV } from '#ui/files/escribirCsv'
import { textoCoordenadas } from '#ui/maps/lugar'
import { diaLocal } from '../diaLocal'
import { horaComun } from '../horaComun'
import { obtenerListaUbicaciones } from '../ListaUbicaciones'
import { diarioGps, type Fijo, leerFijo, TABLA_GPS } from '../tracking/DiarioGps'
import { FALLAS, QUE_HACER } from '../tracking/fallasUbicacion'
import { traerUbicaciones } from '../traerUbicaciones'
import {
  CLASES_DIFERENCIA,
  type ClaseDiferencia,
  type Comparacion,
  compararGps,
  type Diferencia,
} from './compararGps'

const LIMITE_MS = 12_000
const LIMPIADAS = 'gps.consola_limpiada'
const HORA = new Intl.DateTimeFormat('es-MX', { timeStyle: 'medium', hourCycle: 'h23' })

/** What stands behind the kind of an entry: "20.58880, -100.38990 45 km/h · salto de 700 m". */
export function detalleFijo({ latitud, longitud, kmh, motivo }: Fijo): string {
  const lugar =
    latitud !== undefined && longitud !== undefined
      ? `${textoCoordenadas({ latitud, longitud })} ${Math.round(kmh ?? 0)} km/h`
      : ''
  // Either half may be missing: without both coordinates just the reason remains, and no separator
  // is left over.
  return [lugar, motivo].filter(Boolean).join(' · ')
}
export const horaFijo = ({ ms }: Pick<Fijo, 'ms'>): string => HORA.format(ms)

const lineaFijo = (fijo: Fijo) => `${horaFijo(fijo)} [${fijo.estado}] ${detalleFijo(fijo)}`
export const lineaDiferencia = (diferencia: Diferencia): string => {
  const metros = diferencia.metros === undefined ? '' : ` · ${Math.round(diferencia.metros)} m`
  return `${horaFijo(diferencia)} ${CLASES_DIFERENCIA[diferencia.clase]} ${textoCoordenadas(diferencia)}${metros}`
}
/**
 * The counts run over the whole comparison, so hiding a kind on the screen changes no number here.
 */
export function resumen({ equipo, enviados, nube, entrega, diferencias }: Comparacion): string {
  const cuantas = (cual: ClaseDiferencia) => diferencias.filter(({ clase }) => clase === cual).length
  return [
    `Equipo: ${equipo}`,
    `enviados: ${enviados}`,
    `nube: ${nube}`,
    `faltan: ${cuantas('grave')}`,
    `solo en la nube: ${cuantas('soloNube')}`,
    `en otro lugar: ${cuantas('desfase')}`,
    `entrega: ${entrega.toFixed(1)}%`,
  ].join(' · ')
}

/**
 * Maps a day to the id of its last cleared entry, as in "2026-03-31" to 45. A day without a mark
 * counts as 0 below.
 */
const limpiadas = () => leerObjeto(leerJson(plataforma().preferencias.leer(LIMPIADAS)))
/** The last entry that somebody has cleared off the list of a day. */
const limpiadaHasta = (dia: string): number => leerRealFlexible(limpiadas()[dia]) ?? 0

/** What this device did with each position of whoever works on it. */
export class ConsolaGps {
  dia = diaLocal()
  dias: readonly string[] = []
  /**
   * Replaced as a whole on each change: it is observed by reference, so pushing into it would go
   * unnoticed.
   */
  fijos: readonly Fijo[] = []
  /** What stands there is of this day, and all of it. */
  leida = false
  falla: string | undefined
  comparacion: Comparacion | undefined
  ocultas: readonly ClaseDiferencia[] = []

  constructor() {
    // The screen hands over methods such as copiar as bare callbacks, which works because autoBind
    // ties them to the instance.
    makeAutoObservable(
      this,
      { dias: observableRef, fijos: observableRef, comparacion: observableRef },
      { autoBind: true },
    )
  }

  private get persona() {
    return obtenerListaUsuarios().yo
  }

  get diferencias(): readonly Diferencia[] {
    return this.comparacion?.diferencias.filter(({ clase }) => !this.ocultas.includes(clase)) ?? []
  }

  /** Follows what is noted; answers how that ends. */
  abrir(): () => void {
    void this.leer()
    return alCambiarTabla(TABLA_GPS, ({ guardadas }) => {
      // Left open over night, it offers the new day.
      if (!this.dias.includes(diaLocal())) void this.leer()
      // Read again on each change, because clearing may have moved the mark since.
      const limpiada = limpiadaHasta(this.dia)
      const nuevos = guardadas
        .filter(({ dia, persona }) => dia === this.dia && persona === this.persona)
        .map(leerFijo)
        .filter(({ id }) => id > limpiada)
      if (!nuevos.length) return
      // The later entry wins by id but keeps the earlier one's place: with 1, 2, 3 listed, a
      // changed 2 stays in the middle and a new 4 goes to the end.
      const porId = new Map([...this.fijos, ...nuevos].map(fijo => [fijo.id, fijo]))
      runInAction(() => {
        this.fijos = [...porId.values()]
      })
    })
  }

  async elegirDia(dia: string) {
    // Empties the list before the read starts, so that entries of the former day don't stand under
    // the new date.
    Object.assign(this, { dia, comparacion: undefined, fijos: [], leida: false, falla: undefined })
    await this.leer()
  }

  private async leer() {
    const { dia, persona } = this
    // A failure becomes a text here, which the typeof check below tells apart from the two
    // results.
    const leidos = await Promise.all([diarioGps.delDia(persona, dia), diarioGps.dias(persona)]).catch(error =>
      mensajeDeError(error, 'ábrela otra vez'),
    )
    // A slow answer for a day that has been left must not overwrite the one chosen since.
    if (dia !== this.dia) return
    if (typeof leidos === 'string')
      return runInAction(() => {
        // fijos stays as it is, so a failed repeat keeps the entries already shown.
        this.falla = `No se pudo leer el registro: ${leidos}`
      })
    const [fijos, dias] = leidos
    const limpiada = limpiadaHasta(dia)
    // A day whose newest entry is cleared drops out of the choice; a later entry brings it back.
    const conAlgo = dias.filter(({ dia: otro, ultimo }) => ultimo > limpiadaHasta(otro))
    runInAction(() => {
      this.fijos = fijos.filter(({ id }) => id > limpiada)
      this.leida = true
      this.falla = undefined
      // Today comes first even without entries, and the Set removes its second mention.
      this.dias = [...new Set([diaLocal(), ...conAlgo.map(({ dia: otro }) => otro)])]
    })
  }

  async probar() {
    const comun = { ms: horaComun(), motivo: 'Prueba manual' }
    try {
      const { latitud, longitud, precision, velocidad = 0 } = await plataforma().ubicacion.actual(LIMITE_MS)
      // Metres per second times 3.6: 10 becomes 36 km/h.
      const lugar = { latitud, longitud, exactitud: precision, kmh: velocidad * 3.6 }
      // A test is no way that anybody took.
      await diarioGps.anotar(this.persona, { ...comun, ...lugar, estado: 'prueba' })
      avisarHecho('Captura de prueba registrada en el log', 'GPS')
    } catch (error) {
      // Other errors pass on to the caller; a location failure is noted in the log, so that the
      // attempt leaves a trace there.
      if (!(error instanceof ErrorUbicacion)) throw error
      const { motivo } = FALLAS[error.falla]
      await diarioGps.anotar(this.persona, { ...comun, motivo: `Prueba manual: ${motivo}`, estado: 'error' })
      const { titulo, mensaje } = QUE_HACER[error.falla] ?? { titulo: 'GPS', mensaje: motivo }
      mostrarAviso(titulo, mensaje)
    }
  }

  /** Only the list: where somebody was is for the office to clear. */
  async limpiar() {
    const { dia } = this
    const pregunta = `¿Eliminar el registro de ${dia}? El recorrido de ese día se conserva.`
    const si = await confirmar('Limpiar consola GPS', pregunta, { confirmar: 'Limpiar', destructiva: true })
    if (!si) return
    // Starts from the stored mark, so clearing an empty list doesn't lower it: mark 40 with ids 41
    // and 45 gives 45, and without entries it stays 40.
    const ultimo = this.fijos.reduce((mayor, { id }) => Math.max(mayor, id), limpiadaHasta(dia))
    // The preference is written as one object, so the marks of the other days have to be copied
    // along.
    await plataforma().preferencias.guardar(LIMPIADAS, JSON.stringify({ ...limpiadas(), [dia]: ultimo }))
    await this.leer()
  }

  async comparar() {
    try {
      if (!(await traerUbicaciones()))
        return mostrarAviso('Comparación GPS', 'Hace falta una cuenta y su permiso.')
    } catch (error) {
      return mostrarAviso('Comparación GPS', `No se pudo preguntar a la nube: ${mensajeDeError(error)}`)
    }
    // llegados below answers at once, without waiting, so the list has to be loaded by then.
    await obtenerListaUbicaciones().carga
    await this.leer()
    const { dia, persona } = this
    // Read from the diary and not from fijos, so that cleared entries still count and their points
    // don't look as if only the cloud knew them.
    const [fijos, dispositivo] = [await diarioGps.delDia(persona, dia), await idDispositivo()]
    // He went on to another day meanwhile.
    if (dia !== this.dia) return
    // After an await the method's own action has ended, so the change needs a new one.
    runInAction(() => {
      this.comparacion = compararGps(fijos, obtenerListaUbicaciones().llegados(persona, dia, dispositivo))
    })
  }

  verCapturas() {
    this.comparacion = undefined
  }

  mostrarClase(clase: ClaseDiferencia) {
    this.ocultas = this.ocultas.includes(clase)
      ? this.ocultas.filter(otra => otra !== clase)
      : [...this.ocultas, clase]
  }

  /** What stands on the screen; nothing where that is empty. */
  private get texto(): string {
    const { comparacion, dia, fijos } = this
    if (!comparacion && !fijos.length) return ''
    const lineas = comparacion
      ? [
          `Tiendora GPS comparación ${dia}`,
          resumen(comparacion),
          ...comparacion.diferencias.map(lineaDiferencia),
        ]
      : [`Tiendora GPS log ${dia}`, ...fijos.map(lineaFijo)]
    return `${lineas.join('\n')}\n`
  }

  compartirTexto() {
    const { dia, texto } = this
    if (!texto) return mostrarAviso('GPS', `Sin puntos GPS el ${dia}`)
    const bytes = new TextEncoder().encode(texto)
    return entregarArchivo({ nombre: `gps_${dia}.txt`, tipo: 'text/plain', bytes })
  }

  copiar() {
    const { dia, texto } = this
    if (!texto) return mostrarAviso('GPS', `Sin puntos GPS el ${dia}`)
    return copiarTexto(texto, 'Registro copiado', 'GPS')
  }

  compartirCsv() {
    if (!this.fijos.length) return mostrarAviso('GPS', `Sin puntos GPS el ${this.dia}`)
    // Missing values become empty cells, which keeps the columns in line with cabeza. The hour is
    // written in UTC, unlike the local hour in the text lines.
    const filas = this.fijos.map(
      ({ ms, latitud = '', longitud = '', exactitud = '', kmh = '', estado, motivo }) => [
        new Date(ms).toISOString(),
        latitud,
        longitud,
        exactitud,
        kmh,
        estado,
        motivo,
      ],
    )
    const cabeza = ['hora', 'latitud', 'longitud', 'precision_m', 'velocidad_kmh', 'estado', 'motivo']
    return entregarArchivo({
      nombre: `gps_${this.dia}.csv`,
      tipo: TIPO_CSV,
      bytes: escribirCsv([cabeza, ...filas]),
    })
  }
}
