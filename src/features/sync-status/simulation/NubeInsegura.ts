import { Almacen } from '#cloud/Almacen'
import { cambios, subir } from '#cloud/filas'
import { leerEntrada } from '#data/records/leerEntrada'
import { CONFIGURACION } from '#data/sync/door/entradasDobladas'
import { alVenir } from '#data/sync/door/formasNube'
import { filasDeResto } from '#data/sync/door/restos'
import type { CambioFila } from '#data/sync/filasPendientes'
import type { CursorTabla, NubeSync } from '#data/sync/NubeSync'

const TIENDA = 'tienda'

class SinRed extends Error {
  readonly falla = 'sin-red'
}

class FallaServidor extends Error {
  readonly estado = 500
}

/**
 * The stand-in of the cloud behind a line that loses requests and answers, and delivers some twice, or late. The server
 * fails now and then, too.
 */
export class NubeInsegura {
  readonly almacen = new Almacen()
  /** How bad the line is: of a hundred messages so many go wrong. */
  fallas = 15
  private retrasados: (() => void)[] = []
  private repetidos: (() => void)[] = []
  private equipos = 0

  constructor(private n: (hasta: number) => number) {
    this.almacen.hacer("INSERT INTO negocios (id, nombre) VALUES (?, 'Tienda')", TIENDA)
  }

  /** The line of one till, which may be off for days, bring no answers, or deliver all once more, see `repetir`. */
  linea(estado: { sinRed: boolean; sinRespuesta?: boolean; repite?: boolean }): NubeSync {
    const pasar = async <T>(hacer: () => T): Promise<T> => {
      await new Promise(seguir => setImmediate(seguir))
      const malo = () => this.n(100) < this.fallas
      if (estado.sinRed || malo()) throw new SinRed('sin red')
      if (malo()) this.retrasados.push(hacer)
      if (estado.repite) this.repetidos.push(hacer)
      if (this.n(300) < this.fallas) throw new FallaServidor('HTTP 500')
      const respuesta = hacer()
      if (malo()) hacer()
      if (this.retrasados.length && this.n(4) === 0)
        this.retrasados.splice(this.n(this.retrasados.length), 1)[0]!()
      if (estado.sinRespuesta || malo()) throw new SinRed('la respuesta se perdió')
      return JSON.parse(JSON.stringify(respuesta))
    }
    const equipo = `equipo-${++this.equipos}`
    return {
      equipo: async () => equipo,
      subir: (filas: readonly CambioFila[]) => {
        const enviadas = JSON.parse(JSON.stringify(filas))
        return pasar(() => subir(this.almacen, TIENDA, 'dueno', enviadas, '', equipo))
      },
      bajar: (tabla: string, cursor: CursorTabla | undefined, limite: number) =>
        pasar(() => {
          const consulta = { tabla, limite: String(Math.min(limite, 20)), ...cursor }
          return cambios(this.almacen, TIENDA, new URLSearchParams(consulta))
        }),
    }
  }

  /** What a line that `repite` has delivered arrives once more. */
  repetir() {
    for (const hacer of this.repetidos.splice(0)) hacer()
  }

  /** What was on its way arrives, and the line is good from now on. */
  sanar() {
    this.fallas = 0
    for (const hacer of this.retrasados.splice(0)) hacer()
  }

  /** Rows as a till that has just come would read them, whatever this cloud keeps of them. */
  vivas(tabla: string): Record<string, unknown>[] {
    return this.completas(tabla)
      .filter(({ campos }) => !campos.borrado_en)
      .map(({ id, campos }) => ({ ...campos, id }))
  }

  private completas(tabla: string): CambioFila[] {
    const leer = (de: string) =>
      this.almacen
        .todas<{ id: string; json: string }>('SELECT id, json FROM filas WHERE tabla = ?', de)
        .map(({ id, json }) => ({ tabla: de, id, campos: leerEntrada(JSON.parse(json)) }))
    const restos = new Map<string, Record<string, unknown>>()
    for (const { campos, ...fila } of leer(CONFIGURACION).flatMap(filasDeResto))
      if (fila.tabla === tabla) restos.set(fila.id, campos)
    return leer(tabla)
      .flatMap(alVenir)
      .map(fila => ({ ...fila, campos: { ...fila.campos, ...restos.get(fila.id) } }))
  }

  /** All of them as the table `completas`, for whoever asks in SQL. */
  completar(): void {
    this.almacen.hacer('DROP TABLE IF EXISTS temp.completas')
    this.almacen.hacer(
      'CREATE TEMP TABLE completas (tabla TEXT, id TEXT, json TEXT, PRIMARY KEY (tabla, id))',
    )
    this.almacen.junto(() => {
      for (const { tabla } of this.almacen.todas<{ tabla: string }>('SELECT DISTINCT tabla FROM filas'))
        for (const { id, campos } of this.completas(tabla))
          this.almacen.hacer(
            'INSERT INTO completas VALUES (?, ?, ?)',
            tabla,
            id,
            JSON.stringify({ ...campos, id }),
          )
    })
  }
}
