import { leerJson, leerObjeto } from '#data/database/valores'
import { guardarSeguro, leerSeguro } from '#data/secure/colaSegura'
import type { PinRechazado } from '#platform/Acceso'
import { crearTurno } from '#platform/crearTurno'
import type { Plataforma } from '#platform/Plataforma'

export const CLAVE_INTENTOS = 'intentos_pin_v1'
const FALLOS_PERMITIDOS = 5
/** Each further lock lasts longer, up to the last one. */
const BLOQUEOS_MS = [30_000, 120_000, 600_000]

interface Intentos {
  fallos: number
  nivel: number
  hasta_ms?: number
}

/** By a clock that nobody sets: putting the machine's forward opens nothing while the program runs. */
const enMarcha = new Map<string, number>()

/** Whichever page asks: who tries many at once would have all of them looked at before the first one counts. */
const enTurno = crearTurno()

/** How often a wrong PIN was typed under each name. */
export class IntentosPin {
  constructor(private readonly puertos: Pick<Plataforma, 'secretos'>) {}

  private async leerTodos() {
    const texto = await leerSeguro(CLAVE_INTENTOS, this.puertos).catch(() => '')
    return leerObjeto(leerJson(texto)) as Record<string, Intentos>
  }

  /**
   * One try, after those before it have been counted, at the PIN of any of these. `hacer` is told who may be tried now, and
   * answers whose it was, or nothing where it was wrong: that counts against all of them. A right one makes up for the wrong
   * ones before it, but only for his own.
   */
  probar<T>(
    usuarios: readonly string[],
    hacer: (libres: readonly string[]) => Promise<{ de: string; bien: T } | undefined>,
  ): Promise<T | PinRechazado> {
    return enTurno(async () => {
      const esperas: number[] = []
      for (const usuario of usuarios) esperas.push(await this.espera(usuario))
      const libres = usuarios.filter((_, i) => esperas[i] === 0)
      const prueba = libres.length ? await hacer(libres) : undefined
      if (!prueba) {
        for (const usuario of libres) esperas.push(await this.anotarFallo(usuario))
        return { bien: false, espera: Math.max(...esperas) }
      }
      await this.borrar(prueba.de)
      return prueba.bien
    })
  }

  /** He has proved in another way who he is. */
  olvidar(usuario: string): Promise<void> {
    return enTurno(() => this.borrar(usuario))
  }

  /** For how many milliseconds this user may not try any more; 0 when he may. */
  async espera(usuario: string, ahora = Date.now()): Promise<number> {
    const { hasta_ms, nivel = 1 } = (await this.leerTodos())[usuario] ?? {}
    const duracion = BLOQUEOS_MS[Math.min(nivel, BLOQUEOS_MS.length) - 1] ?? 0
    // A clock that was put back doesn't lock anybody out for years.
    const porReloj = typeof hasta_ms === 'number' ? Math.min(hasta_ms - ahora, duracion) : 0
    return Math.max(0, porReloj, (enMarcha.get(usuario) ?? 0) - performance.now())
  }

  /** Counts a wrong PIN; gives the milliseconds of the lock that it brings, or 0. */
  async anotarFallo(usuario: string, ahora = Date.now()): Promise<number> {
    const todos = await this.leerTodos()
    const { fallos = 0, nivel = 0, hasta_ms } = todos[usuario] ?? {}
    const bloquea = fallos + 1 >= FALLOS_PERMITIDOS
    const duracion = bloquea ? BLOQUEOS_MS[Math.min(nivel, BLOQUEOS_MS.length - 1)]! : 0
    todos[usuario] = bloquea
      ? { fallos: 0, nivel: nivel + 1, hasta_ms: ahora + duracion }
      : { fallos: fallos + 1, nivel, ...(hasta_ms !== undefined && { hasta_ms }) }
    if (bloquea) enMarcha.set(usuario, performance.now() + duracion)
    await guardarSeguro(CLAVE_INTENTOS, JSON.stringify(todos), this.puertos)
    return duracion
  }

  private async borrar(usuario: string): Promise<void> {
    enMarcha.delete(usuario)
    const { [usuario]: suyos, ...otros } = await this.leerTodos()
    if (suyos) await guardarSeguro(CLAVE_INTENTOS, JSON.stringify(otros), this.puertos)
  }
}
