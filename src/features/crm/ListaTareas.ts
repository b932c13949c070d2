/*
 * Keeps tasks as configuration records and guards who may add, change or delete them. Fixed
 * columns are read and written through the description of COLUMNAS, while the notes travel beside
 * them as extra columns of the same row. Ordinary edits go through cambio and deletions through
 * baja; both look at rights first and then leave the operation to the base class. A task that
 * falls due from a series takes another path, nacida, which builds its own operation part without
 * those checks.
 */
import { nuevoUuid } from '#data/database/ids'
import { isoLocal } from '#data/database/tiempo'
import { leerFechaFlexible, leerObjeto, leerTexto } from '#data/database/valores'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import type { Json, ParteOperacion } from '#data/records/Registros'
import { RegistrosConfiguracion } from '#data/records/RegistrosConfiguracion'
import { diferencias } from '#data/sync/diferencias'
import { tienePermiso } from '#nav/access/permisos'
import { obtener } from '#registry'
import { exigirSuyo, puedeCambiar } from './exigirSuyo'
import { COLUMNAS_FIJADA, fijadaAhora } from './yaLoSabe'

declare module '#registry' {
  interface Servicios {
    ListaTareas: ListaTareas
  }
}

const COLUMNAS = {
  titulo: columna.texto(),
  descripcion: columna.texto(),
  /** Whose it is; empty: everybody's. */
  persona: columna.referencia('id_usuario_asignado'),
  /** Who made it. */
  creador: columna.referencia('id_usuario_creador'),
  /** "2026-03-05", and "08:00". */
  dia: columna.dia('fecha_programada'),
  hora: columna.clave('08:00', 'hora_recordatorio'),
  estado: columna.opcion(['PENDIENTE', 'COMPLETADA']),
  completadaEn: columna.fecha('completada_en'),
  serie: columna.referencia('id_serie'),
  hoja: columna.referencia('id_servicio'),
  latitud: columna.numeroOpcional(),
  longitud: columna.numeroOpcional(),
  direccion: columna.texto('direccion_texto'),
  ...COLUMNAS_FIJADA,
}

interface NotaTarea {
  readonly id: string
  readonly texto: string
  readonly nombre: string
  readonly creadaEn?: Date
}

/** Something that somebody has to do on a day. */
export type Tarea = RegistroDe<typeof COLUMNAS> & { readonly notas: readonly NotaTarea[] }

/** Each note is a column of its own: two people may write at once. */
const NOTA = 'nota_'

/**
 * The order is that of the column names, so of the note ids and not of the time of writing. A
 * column whose value is empty or null gives no note. "nota_ab" becomes the note with id "ab".
 */
const leerNotas = (campos: Json): NotaTarea[] =>
  Object.keys(campos)
    .filter(campo => campo.startsWith(NOTA) && campos[campo])
    .sort()
    .map(campo => {
      const { texto, nombre, creada_en } = leerObjeto(campos[campo])
      return {
        id: campo.slice(NOTA.length),
        texto: leerTexto(texto),
        nombre: leerTexto(nombre),
        creadaEn: leerFechaFlexible(creada_en),
      }
    })

const { leer, escribir } = describir(COLUMNAS)

/**
 * The counterpart of leerNotas: a note with id "ab" goes back to the column "nota_ab", so the
 * prefix and the three inner names must stay the same in both. A note without a time is written
 * with null.
 */
const aFila = ({ notas, ...tarea }: Tarea): Json => ({
  ...escribir(tarea),
  ...Object.fromEntries(
    notas.map(({ id, texto, nombre, creadaEn }) => [
      `${NOTA}${id}`,
      { texto, nombre, creada_en: creadaEn?.toISOString() ?? null },
    ]),
  ),
})

/** What the keys of these entries begin with. */
export const ENTRADA_TAREA = 'crm.tarea'

/** Who runs the team puts its tasks and series right, also where he makes none himself. */
export const puedeCambiarTareas = (): boolean =>
  tienePermiso('acc.tareas.crear') || tienePermiso('pag.tareas.equipo')

/** To write a note one only has to see it. */
export const puedeCambiarTarea = (tarea: Pick<Tarea, 'persona' | 'creador'>): boolean =>
  puedeCambiar(tarea, 'pag.tareas.equipo')

/**
 * Compares by identity, so a Date or object that was rebuilt with the same content counts as a
 * change. A caller that only adds a note should spread the task it read and replace nothing but
 * notas.
 */
const soloCambianNotas = (tarea: Tarea, antes: Tarea) =>
  (Object.keys(tarea) as (keyof Tarea)[]).every(campo => campo === 'notas' || tarea[campo] === antes[campo])

/**
 * exigirSuyo is reached only if the first test fails, and it gets the assignee alone, not the
 * creator.
 */
const exigirTarea = (tarea: Tarea) => {
  if (!puedeCambiarTarea(tarea)) exigirSuyo(tarea.persona, 'pag.tareas.equipo')
}

export class ListaTareas extends RegistrosConfiguracion<Tarea> {
  constructor() {
    super({
      entrada: ENTRADA_TAREA,
      tipo: 'tarea',
      titulo: 'Tarea',
      nombre: ({ titulo }) => titulo,
      // The columns described above know nothing of notes, so these are added from the raw fields;
      // aFila does the same on the way out.
      leer: (campos, numero) => ({ ...leer(campos, numero), notas: leerNotas(campos) }),
      escribir: aFila,
      sinNumero: true,
      claves: { hoja: ({ hoja }) => [hoja] },
    })
  }

  /**
   * What counts as the state before is what the caller saw, if it hands that over, and otherwise
   * the stored task. With neither, the task is new.
   */
  override cambio(tarea: Tarea, vista?: Tarea): ParteOperacion | undefined {
    const guardada = this.porUuid(tarea.idUuid)
    const antes = vista ?? guardada
    // Rights are asked of the stored task, not of the one handed in: otherwise assigning it to
    // oneself in the same edit would decide the answer. Where guardada exists, antes does too.
    if (guardada && !soloCambianNotas(tarea, antes!)) exigirTarea(guardada)
    if (!antes && !tienePermiso('acc.tareas.crear')) throw new ErrorExplicado('No puedes crear tareas')
    // Only a change of day or hour adds the columns of fijadaAhora, for example from "08:00" to
    // "09:00". A new task has no earlier state and goes on as it is.
    const movida = antes && (antes.dia !== tarea.dia || antes.hora !== tarea.hora)
    return super.cambio(movida ? { ...tarea, ...fijadaAhora() } : tarea, vista)
  }

  /**
   * Every task is checked before the base class gets the list, so an error thrown for one of them
   * stops the whole deletion.
   */
  override baja(tareas: readonly Tarea[]): ParteOperacion {
    tareas.forEach(exigirTarea)
    return super.baja(tareas)
  }

  /**
   * One that follows from a series. Another station may have made the same one, and somebody may have settled or deleted it
   * there: nothing is written here that could undo that.
   */
  nacida(tarea: Tarea): ParteOperacion {
    const { idUuid: id } = tarea
    const { escribir: aColumnas } = this.de
    // Only what differs from an empty task goes into the row. The empty one gets the same id so
    // that this doesn't show up as a difference, and clave is set in any case because the row is
    // found by it.
    const campos = {
      ...diferencias(aColumnas(this.nuevo({ idUuid: id })), aColumnas(tarea)),
      clave: aColumnas(tarea).clave,
    }
    const fila = { tabla: 'configuracion', id }
    return {
      // The row is inserted only if there is none with this id. The id of a series task derives
      // from its series and day, so a second station arrives at the same one.
      enEquipo: tx =>
        tx.insertarSiFalta('sync_hecho', {
          ...fila,
          json: JSON.stringify({ ...campos, id }),
          updatedAt: isoLocal(),
        }),
      filas: [{ ...fila, campos, nueva: true }],
    }
  }
}

export const obtenerListaTareas = (): ListaTareas => obtener('ListaTareas', () => new ListaTareas())

/**
 * The fresh id gives each note its own column. It is saved once it has been added to the notas of
 * a task that goes through cambio.
 */
export const notaNueva = (texto: string, nombre: string): NotaTarea => ({
  id: nuevoUuid(),
  texto,
  nombre,
  creadaEn: new Date(),
})

/** When it is due. */
export function momentoDe({ dia, hora }: Pick<Tarea, 'dia' | 'hora'>): Date | undefined {
  // A day in another form, also an empty one, has no moment. Callers have to reckon with
  // undefined.
  if (!/^\d{4}-\d{2}-\d{2}$/.test(dia)) return undefined
  // An hour that can't be read counts as 8:00, and one out of range is cut off below: "25:70"
  // becomes 23:59.
  const [, h = '8', m = '0'] = /^(\d{1,2}):(\d{2})/.exec(hora) ?? []
  // With a time but no zone the text is read as local time; the bare date would be read as UTC and
  // could fall on the day before.
  const momento = new Date(`${dia}T00:00`)
  momento.setHours(Math.min(Number(h), 23), Math.min(Number(m), 59))
  return momento
}
