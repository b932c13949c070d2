import { compareShallow, makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import {
  codigoLegalPendiente,
  ErrorApi,
  ErrorSync,
  esFalloEsperadoCatalogo,
  mensajeDeError,
  mensajeErrorCatalogo,
} from '#data/cloud/errores'
import { baseLocalAbierta, exigirBase } from '#data/database/BaseLocal'
import { leerEstado } from '#data/database/estadoSync'
import { nuevoUuid } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { soltarTurnoSync, tomarTurnoSync } from '#data/database/turnoSync'
import { leerFechaFlexible } from '#data/database/valores'
import { anotarEnNube } from '#data/lan/diario'
import { subirLoDeOtros } from '#data/lan/subirLoDeOtros'
import { cuentaEnLibro } from '#data/ledger/asientosDeFilas'
import { esUnion } from '#data/ledger/seguirUniones'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional } from '#registry'
import { asentarPrimeras } from './asentarPrimeras'
import { Bajada } from './Bajada'
import { colaOutbox } from './ColaOutbox'
import { limpiarColaSubida, reabrirSinPermiso } from './cuidarCola'
import { olvidarCursores } from './cursores'
import { EDICION } from './disputas'
import { CONFIGURACION } from './door/entradasDobladas'
import { PuertaNube } from './door/PuertaNube'
import { conLoDeAqui } from './door/restos'
import { aplazarAjenas, aplazarEdiciones, SIN_LEER, tablasDisputadas } from './esperasCola'
import type { CambioFila } from './filasPendientes'
import { conFilasUnicas, esFilaUnica } from './filasUnicas'
import { hayConexion, sinConexion } from './MonitorConexion'
import { type NubeSync, NubeSyncApi } from './NubeSync'
import { guardarDeNube, guardarEnEquipo } from './operaciones'
import { empezarEnOtraNube, pedirSubirTodo } from './pedirSubirTodo'
import { escribirFilas, leerDeAqui, type Receptores, terminarRecepcion } from './Receptor'
import { cerrarVacias } from './resultadosCola'
import { nadaPasaria, Subida } from './Subida'
import { faltaSubirTodo, subirTodo } from './subirTodo'

declare module '#registry' {
  interface Servicios {
    ServicioSincronizacion: ServicioSincronizacion
  }
}

interface OpcionesCiclo {
  subir?: boolean
  /** Also what changed elsewhere; without `forzar` no more than every 15 minutes. */
  bajar?: boolean
  forzar?: boolean
}

const MINUTO = 60_000
const ENTRE_BAJADAS = 15 * MINUTO
/** A sale that is followed by another one goes up with it. */
const MS_DE_CALMA = 400
const DIAS_GUARDADA = 30
const CLAVE_DESCARGA = 'sync.ultima_descarga'

/** Exchanges data with the cloud: sends what was done here, and brings what others did. One run at a time. */
export class ServicioSincronizacion {
  enCurso = false
  descargando = false
  /** Why the last download failed, in words. */
  ultimoError: string | undefined
  /** When this device last heard what others did, perhaps days ago. */
  ultimaDescarga: Date | undefined
  /** So many products have come to a till that had none, and there are more. */
  catalogoLlegando: number | undefined
  /** The cloud has told the settings of the business … */
  conAjustes = false
  /** … and all that it had, since the line came. */
  alDia = false
  readonly #dueno = nuevoUuid()
  #corrida: Promise<void> | undefined
  #siguiente: OpcionesCiclo | undefined
  #reloj: ReturnType<typeof setTimeout> | undefined
  #pausa: ReturnType<typeof setTimeout> | undefined
  #soltar: (() => void)[] = []
  #limpiada = false
  #fallosSeguidos = 0
  /** Looks at what others did: when the last one began, and how many have failed since one that didn't. */
  #miradas = { ultima: 0, fallidas: 0 }
  #probadas = new Set<string>()

  /** `preparar` runs before rows are sent: what it adds to them goes along. */
  constructor(
    private receptores: Receptores = {},
    private nube: NubeSync = new NubeSyncApi(),
    private preparar?: () => Promise<unknown>,
  ) {
    makeAutoObservable<this, 'receptores' | 'preparar' | 'nube'>(
      this,
      { receptores: false, preparar: false, nube: false, ultimaDescarga: observableRef },
      { autoBind: true },
    )
  }

  /** From now on it runs by itself: when the cloud can be reached again, when something waits, when others did something. */
  iniciar() {
    const monitor = buscar('MonitorConexion')
    const canal = buscarOpcional('CanalSyncVivo')
    const cola = colaOutbox()
    if (cola) cola.alEncolar = this.alEncolar
    this.#soltar.push(
      reaction(
        () => [monitor.enLinea && this.puedeSincronizar, baseLocalAbierta()] as const,
        ([puede]) => {
          this.alDia = false
          this.conAjustes = false
          if (puede) void this.sincronizar()
        },
        { fireImmediately: true, equals: compareShallow },
      ),
      reaction(baseLocalAbierta, base => void this.leerUltimaDescarga(base), { fireImmediately: true }),
      // What the cloud took from no cashier it may take from the owner.
      reaction(
        () => [this.deDueno && buscarOpcional('EstadoSesion')?.usuarioActual.idUsuario, baseLocalAbierta()],
        ([dueno, base]) => dueno !== false && base && void this.reintentarSinPermiso(),
        { fireImmediately: true, equals: compareShallow },
      ),
      // What was told while the line was down, nobody heard.
      reaction(
        () => canal?.conectado,
        conectado => void (conectado ? this.sincronizar({ forzar: true }) : monitor.comprobar()),
      ),
      canal?.alAvisar(() => void this.sincronizar({ forzar: true })) ?? (() => {}),
      plataforma().vida.alCambiar(estado => {
        if (estado === 'resumed' && monitor.enLinea) void this.sincronizar()
      }),
    )
  }

  /** Somebody is signed in to the cloud, and his data are open. */
  get puedeSincronizar(): boolean {
    return Boolean(buscarOpcional('EstadoSesion')?.token && baseLocalAbierta())
  }

  private get deDueno() {
    const sesion = buscarOpcional('EstadoSesion')
    return Boolean(sesion?.token) && sesion?.usuarioActual.rol === 'ADMINISTRADOR'
  }

  private async reintentarSinPermiso() {
    if (await reabrirSinPermiso()) await this.sincronizar({ bajar: false })
  }

  private async leerUltimaDescarga(base: BaseAbierta | undefined) {
    const valor = base && (await leerEstado(base, CLAVE_DESCARGA).catch(() => undefined))
    if (base === baseLocalAbierta())
      runInAction(() => {
        this.ultimaDescarga = leerFechaFlexible(valor)
      })
  }

  /** A run; while one is under way, one more after it. It ends when nothing of what was asked for is left to do. */
  sincronizar(opciones: OpcionesCiclo = {}): Promise<void> {
    const { subir = true, bajar = true, forzar = false } = opciones
    this.#siguiente = {
      subir: subir || this.#siguiente?.subir,
      bajar: bajar || this.#siguiente?.bajar,
      forzar: forzar || this.#siguiente?.forzar,
    }
    this.#corrida ??= this.correr().finally(() => {
      this.#corrida = undefined
    })
    return this.#corrida
  }

  /** The cloud of this business had been deleted: what this device holds goes there again. */
  async volverASubirTodo(): Promise<void> {
    const base = baseLocalAbierta()
    if (!base) return
    await this.#corrida
    await pedirSubirTodo(base)
    void this.sincronizar({ forzar: true })
  }

  /**
   * Changes that were given up: what the cloud has comes by itself, but it doesn't speak of what was empty, nor of products that were
   * never joined there. A version it tells whole.
   */
  async reponer(filas: readonly CambioFila[]): Promise<void> {
    const cambiadas = filas.flatMap((fila): CambioFila | [] => {
      const { tabla, id, campos, antes, nueva } = fila
      if (nueva) return esUnion(fila) ? { tabla, id, campos: { ...campos, borrado_en: isoUtc() } } : []
      if (!antes || EDICION in antes || (tabla !== CONFIGURACION && cuentaEnLibro(tabla))) return []
      // Where somebody else's change held, ours is gone already, and he may have written more since.
      const previos = Object.entries(antes).filter(([campo]) => campo in campos)
      return previos.length ? { tabla, id, campos: { ...campos, ...Object.fromEntries(previos) } } : []
    })
    if (!cambiadas.length) return
    const deAqui = await leerDeAqui(exigirBase(), cambiadas, this.receptores)
    const enteras = cambiadas.flatMap((fila, i) => conLoDeAqui(fila, deAqui[i]))
    await guardarDeNube(enteras, (tx, actuales) => escribirFilas(tx, actuales, this.receptores))
  }

  /** All rows once more, from the first one. */
  async bajarCatalogoCompleto(): Promise<boolean> {
    const base = baseLocalAbierta()
    if (!base) return false
    await this.#corrida
    await base.transaccion([olvidarCursores()])
    await this.sincronizar({ subir: false, forzar: true })
    return !this.ultimoError
  }

  alCerrar() {
    clearTimeout(this.#reloj)
    clearTimeout(this.#pausa)
    for (const soltar of this.#soltar.splice(0)) soltar()
    const cola = colaOutbox()
    if (cola?.alEncolar === this.alEncolar) cola.alEncolar = undefined
  }

  private alEncolar() {
    clearTimeout(this.#pausa)
    if (sinConexion()) return
    this.#pausa = setTimeout(() => void this.sincronizar({ bajar: false }), MS_DE_CALMA)
  }

  private async correr() {
    while (this.#siguiente) {
      const opciones = this.#siguiente
      this.#siguiente = undefined
      const base = baseLocalAbierta()
      try {
        await this.ciclo(opciones)
      } catch (traza) {
        // A database that closes while another business comes in is no failure.
        if (baseLocalAbierta() !== base) continue
        this.anotar('No se pudo sincronizar', traza)
        this.volverEn(MINUTO)
      }
    }
  }

  private anotar(mensaje: string, traza: unknown) {
    buscarOpcional('ConsolaSistema')?.logError({ fuente: 'SyncOutbox', mensaje, traza })
  }

  private async ciclo(opciones: OpcionesCiclo) {
    const base = baseLocalAbierta()
    const monitor = buscarOpcional('MonitorConexion')
    if (!base || !this.puedeSincronizar) return
    if (monitor && !monitor.enLinea) return monitor.fallarSync(monitor.sinNube)
    if (!(await tomarTurnoSync(base, this.#dueno))) return this.volverEn(MINUTO)
    const token = buscarOpcional('EstadoSesion')?.token
    const seguir = async () =>
      baseLocalAbierta() === base &&
      Boolean(buscarOpcional('EstadoSesion')?.token) === Boolean(token) &&
      (await tomarTurnoSync(base, this.#dueno))
    runInAction(() => {
      this.enCurso = true
    })
    monitor?.iniciarSync()
    const inicio = performance.now()
    let falla: string | undefined
    try {
      // Whoever was sending these is gone.
      await base.ejecutar("UPDATE outbox SET estado = 'pendiente' WHERE estado = 'procesando'")
      await empezarEnOtraNube(base, buscarOpcional('BaseLocal')?.claveEmpresa)
      await subirLoDeOtros(base, this.receptores, seguir)
      if (!this.alDia) await aplazarAjenas(base)
      if (opciones.subir) await this.preparar?.()
      const nube = await PuertaNube.abrir(base, this.nube)
      if (opciones.subir) falla = await this.subir(base, nube, seguir)
      if (opciones.bajar && (opciones.forzar || this.tocaBajar))
        falla = (await this.bajar(base, nube, seguir)) ?? falla
      if (opciones.subir && !falla && this.alDia) await nube.completar(this.receptores, seguir)
      await cerrarVacias(base)
      await anotarEnNube(base)
      await this.limpiarUnaVez(base)
    } catch (traza) {
      if (baseLocalAbierta() === base) {
        falla = 'Error al sincronizar'
        this.anotar(falla, traza)
      }
    } finally {
      runInAction(() => {
        this.enCurso = false
      })
      await soltarTurnoSync(base, this.#dueno).catch(() => {})
      await colaOutbox()?.refrescarContadores()
    }
    const ms = performance.now() - inicio
    buscarOpcional('ColaTelemetria')?.registrarRendimiento('sync_ciclo', ms, { ok: !falla })
    if (falla) {
      monitor?.fallarSync(falla)
      void monitor?.comprobar()
    } else monitor?.terminarSyncOk()
    await this.programarSiguiente(base, Boolean(falla))
  }

  private get tocaBajar() {
    return !this.alDia || this.msParaBajar <= 0
  }

  /** Until it is time to look again what others did: soon where the last look failed, as something may have been announced. */
  private get msParaBajar() {
    const { fallidas, ultima } = this.#miradas
    const desde = fallidas ? ultima : this.ultimaDescarga?.getTime()
    if (desde === undefined) return 0
    const cada = fallidas ? Math.min(MINUTO * fallidas, ENTRE_BAJADAS) : ENTRE_BAJADAS
    // Where the clock ran ahead meanwhile, the last time lies in the future.
    return cada - Math.abs(Date.now() - desde)
  }

  private async subir(
    base: BaseAbierta,
    nube: PuertaNube,
    seguir: () => Promise<boolean>,
  ): Promise<string | undefined> {
    const monitor = buscarOpcional('MonitorConexion')
    const { receptores } = this
    try {
      const avanzar = (filas: number) => monitor?.reportarProgreso('subiendo_catalogo', filas)
      await subirTodo({ base, nube, receptores, seguir, avanzar })
    } catch (error) {
      if (baseLocalAbierta() !== base) throw error
      return mensajeDeError(error)
    }
    // Each by itself: one that can't be read keeps neither the others nor a sale from the cloud.
    const ilegibles: string[] = []
    for (const tabla of nube.conEntradas(await tablasDisputadas(base)))
      try {
        await new Bajada({ base, nube, receptores, seguir }).correr([tabla])
      } catch (error) {
        if (baseLocalAbierta() !== base) throw error
        if (error instanceof ErrorApi && nadaPasaria(error)) return mensajeDeError(error)
        this.anotar(SIN_LEER, error)
        ilegibles.push(tabla)
      }
    if (ilegibles.length) await aplazarEdiciones(base, ilegibles)
    const negocio = buscarOpcional('BaseLocal')?.claveEmpresa ?? ''
    const subida = await new Subida({
      base,
      nube,
      seguir: async () => {
        // Whatever the cloud didn't keep must follow at once: others see the sale already.
        const enDuda = nube.enDuda.filter(tabla => !this.#probadas.has(tabla))
        for (const tabla of enDuda) this.#probadas.add(tabla)
        if (enDuda.length) await new Bajada({ base, nube, receptores, seguir }).correr(enDuda)
        return seguir()
      },
      avanzar: (hechas, total) => total > 0 && monitor?.reportarProgreso('subiendo_cola', hechas, total),
      preparar: async filas => {
        if (filas.some(esFilaUnica)) await new Bajada({ base, nube, receptores }).correr(['configuracion'])
        return conFilasUnicas(base, negocio, filas)
      },
    }).correr()
    return subida.falla ?? (ilegibles.length ? SIN_LEER : undefined)
  }

  private async bajar(
    base: BaseAbierta,
    nube: PuertaNube,
    seguir: () => Promise<boolean>,
  ): Promise<string | undefined> {
    const monitor = buscarOpcional('MonitorConexion')
    runInAction(() => {
      this.descargando = true
      this.ultimoError = undefined
    })
    monitor?.reportarProgreso('descargando')
    this.#miradas = { ultima: Date.now(), fallidas: this.#miradas.fallidas + 1 }
    try {
      const bajada = {
        base,
        nube,
        receptores: this.receptores,
        seguir,
        avanzar: (filas: number, tabla: string, suyas: number, completa: boolean) => {
          monitor?.reportarProgreso('descargando', filas)
          if (tabla === 'configuracion' && completa) this.anotarAjustes()
          if (tabla === 'productos' && this.catalogoLlegando !== undefined)
            this.contarCatalogo(completa ? undefined : suyas)
        },
      }
      if (!this.ultimaDescarga) this.contarCatalogo(0)
      const { filas } = await new Bajada(bajada).correr()
      buscarOpcional('CanalSyncVivo')?.anotarNovedades(filas > 0)
      await terminarRecepcion(this.receptores, tabla => new Bajada(bajada).correr([tabla]))
      if (await seguir()) await asentarPrimeras(base)
      const ultimaDescarga = new Date()
      await guardarEnEquipo(
        tx => tx.guardar('sync_estado', { clave: CLAVE_DESCARGA, valor: ultimaDescarga.toISOString() }),
        base,
      )
      this.#miradas.fallidas = 0
      runInAction(() => Object.assign(this, { ultimaDescarga, alDia: true }))
    } catch (error) {
      if (baseLocalAbierta() !== base) throw error
      const traza =
        error instanceof ErrorApi && error.estado
          ? new ErrorSync(
              codigoLegalPendiente(error) ?? (error.codigo || `http_${error.estado}`),
              error.message,
            )
          : error
      const mensaje = mensajeErrorCatalogo(traza)
      const registro = { fuente: 'OfflinePull', mensaje }
      const consola = buscarOpcional('ConsolaSistema')
      if (esFalloEsperadoCatalogo(traza)) consola?.logWarn(registro)
      else consola?.logError({ ...registro, traza })
      runInAction(() => {
        this.ultimoError = mensaje
      })
    } finally {
      runInAction(() => {
        this.descargando = false
        this.catalogoLlegando = undefined
      })
    }
    return this.ultimoError
  }

  private anotarAjustes() {
    this.conAjustes = true
  }

  private contarCatalogo(productos?: number) {
    this.catalogoLlegando = productos
  }

  private async limpiarUnaVez(base: BaseAbierta) {
    if (this.#limpiada) return
    this.#limpiada = true
    await limpiarColaSubida(base, DIAS_GUARDADA)
  }

  /** When the next entry is due, or it is time to look what others did. */
  private async programarSiguiente(base: BaseAbierta, fallo: boolean) {
    if (baseLocalAbierta() !== base) return
    const [fila] = await base.consultar<{ cuando: string | null; ya: number }>(
      // What was being sent when something failed waits, too.
      `SELECT MIN(siguienteIntentoEn) cuando, SUM(estado <> 'error' AND siguienteIntentoEn IS NULL) ya
       FROM outbox WHERE estado IN ('pendiente', 'procesando', 'error') AND entityType = 'sync_op'`,
    )
    this.#fallosSeguidos = fallo ? this.#fallosSeguidos + 1 : 0
    // The first failure may be chance.
    const pronto = fallo ? Math.min(5000 * this.#fallosSeguidos, MINUTO / 2) : MS_DE_CALMA
    const falta = fila?.cuando ? new Date(fila.cuando).getTime() - Date.now() : ENTRE_BAJADAS
    const queda = fila?.ya || (await faltaSubirTodo(base))
    // Counted from the last look: a till that sells all the time would put the next one off for ever.
    const paraBajar = Math.max(this.msParaBajar, MINUTO * this.#fallosSeguidos)
    this.volverEn(queda ? pronto : Math.min(Math.max(Math.min(falta, paraBajar), MINUTO / 6), ENTRE_BAJADAS))
  }

  private volverEn(ms: number) {
    clearTimeout(this.#reloj)
    this.#reloj = setTimeout(() => {
      if (hayConexion()) void this.sincronizar()
      else this.volverEn(MINUTO)
    }, ms)
  }
}
