/*
 * Plays both ends of a synchronisation for tests. The cloud keeps its rows in a map and gives each
 * stored one a rising version; an upload merges into that map, and a download hands out what is
 * newer than the caller's cursor. Its temper decides what becomes of columns that it doesn't know.
 * A till is a test database with an open session and a synchronisation service that talks to the
 * cloud it is given.
 */
import { EstadoSesion } from '#data/session/EstadoSesion'
import { registrar } from '#registry'
import { leerEspejo } from '../espejo'
import { type CambioFila, claveDeFila } from '../filasPendientes'
import type { CursorTabla, NubeSync } from '../NubeSync'
import { registrarOperacion } from '../operaciones'
import { pedirSubirTodo } from '../pedirSubirTodo'
import { abrirBaseDePrueba } from '../pruebas'
import { ServicioSincronizacion } from '../ServicioSincronizacion'
import { columnasNube } from './columnasNube'

/**
 * 'guarda' stores unknown columns like the others, 'tira' drops them and still says accepted,
 * 'rechaza' refuses the whole row for a single one of them.
 */
export type Temple = 'guarda' | 'tira' | 'rechaza'

/** For tests: a cloud that has the columns which it is known to have; of all others it thinks as it likes. */
export class NubeConTablas implements NubeSync {
  readonly filas = new Map<string, { fila: CambioFila; version: number }>()
  subidas = 0
  readonly equipo = async () => 'esta'
  /** Whether the next message, or its answer, gets lost. */
  sePierde = () => false
  private version = 0

  /** `ademas`: columns that nobody named, and that it has all the same. */
  constructor(
    public temple: Temple,
    private readonly ademas: readonly string[] = [],
  ) {}

  async subir(filas: readonly CambioFila[]) {
    this.perder()
    this.subidas += filas.length
    const respuestas = structuredClone(filas).map(fila => {
      const quedan = this.loQueCabe(fila)
      if (this.temple === 'rechaza' && Object.keys(quedan).length < Object.keys(fila.campos).length)
        return { estado: 'rechazado', codigo: 'datos_invalidos' }
      const previa = this.filas.get(claveDeFila(fila))?.fila.campos
      // Columns that this upload doesn't name keep what they had: { a: 1, b: 2 } and then { b: 3 }
      // leave { a: 1, b: 3 }. The time is the cloud's own, whatever the row brought.
      const campos = { ...previa, ...quedan, actualizado_en: new Date().toISOString() }
      this.filas.set(claveDeFila(fila), { fila: { ...fila, campos }, version: ++this.version })
      return { estado: 'aceptado' }
    })
    // Lost here, the rows are stored and the till doesn't hear of it; lost at the top, nothing was
    // stored.
    this.perder()
    return respuestas
  }

  async bajar(tabla: string, cursor?: CursorTabla) {
    this.perder()
    // Without a cursor the whole table comes. After '3', a row rewritten as version 5 comes again
    // with all its columns.
    const nuevas = [...this.filas.values()].filter(
      ({ fila, version }) => fila.tabla === tabla && version > Number(cursor?.version ?? 0),
    )
    return {
      filas: structuredClone(nuevas.map(({ fila: { id, campos } }) => ({ ...campos, id }))),
      siguiente: { version: String(this.version) },
      completo: true,
    }
  }

  private loQueCabe({ tabla, campos }: CambioFila): CambioFila['campos'] {
    const cabe = (columna: string) =>
      columna === 'borrado_en' ||
      columnasNube[tabla]!.columnas.has(columna) ||
      this.ademas.includes(`${tabla} ${columna}`)
    return this.temple === 'guarda'
      ? campos
      : Object.fromEntries(Object.entries(campos).filter(([columna]) => cabe(columna)))
  }

  private perder() {
    if (this.sePierde()) throw Object.assign(new Error('sin red'), { falla: 'sin-red' })
  }
}

/** For tests: a till with nothing in it. */
export async function abrirCaja(nube: NubeSync) {
  const { base } = await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion()).abrirSesionNube('t', {
    idUsuario: 1,
    usuario: 'ana',
    rol: 'dueno',
  })
  const servicio = registrar('ServicioSincronizacion', new ServicioSincronizacion({}, nube))
  return {
    base,
    sincronizar: () => servicio.sincronizar({ forzar: true }),
    leer: async (fila: Pick<CambioFila, 'tabla' | 'id'>) =>
      (await leerEspejo(base, [fila])).get(claveDeFila(fila)),
    cola: () => base.consultar("SELECT error FROM outbox WHERE estado <> 'hecho'"),
    guardar: (...filas: CambioFila[]) => registrarOperacion({ tipo: 'x', descripcion: 'x', filas }),
    subirTodo: () => pedirSubirTodo(base),
  }
}
