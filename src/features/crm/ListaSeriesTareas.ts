import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { exigirBase } from '#data/database/BaseLocal'
import { uuidDerivado } from '#data/database/ids'
import { sumarDias } from '#data/database/tiempo'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { entradasDe } from '#data/records/entradas'
import { type ParteOperacion, unirPartes } from '#data/records/Registros'
import { RegistrosConfiguracion } from '#data/records/RegistrosConfiguracion'
import { registrarOperacion } from '#data/sync/operaciones'
import { tienePermiso } from '#nav/access/permisos'
import { obtener } from '#registry'
import { fechaIso } from '#ui/text/formato'
import { ENTRADA_TAREA, obtenerListaTareas, puedeCambiarTareas } from './ListaTareas'

declare module '#registry' {
  interface Servicios {
    ListaSeriesTareas: ListaSeriesTareas
  }
}

const COLUMNAS = {
  titulo: columna.texto(),
  descripcion: columna.texto(),
  persona: columna.referencia('id_usuario_asignado'),
  creador: columna.referencia('id_usuario_creador'),
  /** 1 is Monday, 7 Sunday: "1,3,5". */
  dias: columna.texto('dias_semana'),
  hora: columna.clave('08:00', 'hora_recordatorio'),
  limite: columna.opcion(['INDEFINIDO', 'REPETICIONES', 'FECHA'], 'tipo_limite'),
  fin: columna.dia('fecha_fin'),
  veces: columna.numero('max_repeticiones'),
  /** Tasks that it has made, also those that somebody deleted since … */
  hechas: columna.numero('repeticiones_generadas'),
  /** … and the day of the last one. */
  ultima: columna.texto('ultima_generada'),
  /** From this day on. */
  inicio: columna.dia('fecha_inicio'),
  latitud: columna.numeroOpcional(),
  longitud: columna.numeroOpcional(),
  direccion: columna.texto('direccion_texto'),
  /** Stopped: what it has made stays. */
  oculto: columna.oculto(),
}

/** A task that comes again on certain days of the week. */
export type SerieTareas = RegistroDe<typeof COLUMNAS>

export class ListaSeriesTareas extends RegistrosConfiguracion<SerieTareas> {
  constructor() {
    super({
      entrada: 'crm.serie',
      tipo: 'serie_tareas',
      titulo: 'Tarea recurrente',
      nombre: ({ titulo }) => titulo,
      ...describir(COLUMNAS),
      sinNumero: true,
    })
  }

  override cambio(serie: SerieTareas, vista?: SerieTareas): ParteOperacion | undefined {
    const conocida = vista ?? this.porUuid(serie.idUuid)
    if (!conocida && !tienePermiso('acc.tareas.crear')) throw new ErrorExplicado('No puedes crear tareas')
    if (!puedeCambiarTareas()) throw new ErrorExplicado('No puedes editar series')
    return super.cambio(serie, vista)
  }

  /** That a task was made, which anybody's device may do. */
  contar(serie: SerieTareas, ultima: string, hechas: number): ParteOperacion | undefined {
    return super.cambio({ ...serie, ultima, hechas }, serie)
  }
}

export const obtenerSeriesTareas = (): ListaSeriesTareas =>
  obtener('ListaSeriesTareas', () => new ListaSeriesTareas())

export const diasDe = ({ dias }: Pick<SerieTareas, 'dias'>): number[] =>
  [...new Set(dias.split(/[,;\s]+/).map(dia => Number(dia || -1) || 7))]
    .filter(dia => dia >= 1 && dia <= 7)
    .sort()

/** It will make no more tasks, unless somebody lets it go on for longer. */
export const haTerminado = ({ limite, veces, hechas, fin }: SerieTareas, hoy: Date): boolean =>
  (limite === 'REPETICIONES' && hechas >= veces) || (limite === 'FECHA' && fin < fechaIso(hoy))

/** The last chosen day until today for which it hasn't made its task; days missed before aren't made up for. */
export function diaPorHacer(serie: SerieTareas, hoy: Date): string | undefined {
  const { oculto, limite, veces, hechas, fin, inicio, ultima } = serie
  const elegidos = diasDe(serie)
  if (oculto || !elegidos.length || (limite === 'REPETICIONES' && hechas >= veces)) return undefined
  for (let atras = 0; atras < 7; atras++) {
    const fecha = sumarDias(hoy, -atras)
    const dia = fechaIso(fecha)
    if (!elegidos.includes(fecha.getDay() || 7) || (limite === 'FECHA' && dia > fin)) continue
    return dia > ultima && dia >= inicio ? dia : undefined
  }
  return undefined
}

const yaEstuvo = async (id: string) => {
  const sql = "SELECT 1 FROM sync_hecho WHERE tabla = 'configuracion' AND id = ?"
  return (await exigirBase().consultar(sql, [id])).length > 0
}

/** Two devices without a line each count their own: the tasks tell how many there are, also those that somebody deleted. */
async function hechasDe({ idUuid, hechas, limite }: SerieTareas): Promise<number> {
  if (limite !== 'REPETICIONES') return hechas
  const { clave, desde } = entradasDe(ENTRADA_TAREA).indice
  const sql = `SELECT COUNT(*) n FROM sync_hecho WHERE tabla = 'configuracion' AND ${clave} > ? AND ${clave} < ?
    AND json ->> '$.id_serie' = ?`
  const [fila] = await exigirBase().consultar<{ n: number }>(sql, [desde, `${ENTRADA_TAREA}/`, idUuid])
  return Math.max(hechas, fila!.n)
}

let enCurso: Promise<void> | undefined

/** Makes the tasks that fall due: no cloud does. Each has the same UUID on every station. */
export function hacerTareasDeSeries(hoy = new Date()): Promise<void> {
  enCurso ??= hacer(hoy).finally(() => {
    enCurso = undefined
  })
  return enCurso
}

async function hacer(hoy: Date) {
  const [series, tareas, usuarios] = [obtenerSeriesTareas(), obtenerListaTareas(), obtenerListaUsuarios()]
  await Promise.all([series.carga, tareas.carga, usuarios.carga])
  for (const serie of series.todos) {
    const dia = diaPorHacer(serie, hoy)
    // Nobody would see the tasks of a colleague who has left.
    if (!dia || usuarios.seFue(serie.persona)) continue
    const { idUuid, titulo, descripcion, persona, creador, hora, latitud, longitud, direccion } = serie
    const id = uuidDerivado('tarea', idUuid, dia)
    const nueva = tareas.nuevo({
      idUuid: id,
      titulo,
      descripcion,
      persona,
      creador,
      dia,
      hora,
      serie: idUuid,
      latitud,
      longitud,
      direccion,
    })
    const hechas = await hechasDe(serie)
    const quedan = serie.limite !== 'REPETICIONES' || hechas < serie.veces
    // One that was there before has been counted.
    const falta = quedan && !(await yaEstuvo(id))
    await registrarOperacion({
      tipo: 'tarea.guardar',
      titulo: 'Tarea',
      descripcion: titulo,
      registro: id,
      ...unirPartes([falta && tareas.nacida(nueva), series.contar(serie, dia, hechas + Number(falta))]),
    })
  }
}
