import {
  compareStructural,
  makeAutoObservable,
  observableRef,
  observableShallow,
  reaction,
  runInAction,
  toJS,
} from 'mobx'
import { nuevoUuid } from '#data/database/ids'
import { leerObjeto, leerTexto } from '#data/database/valores'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { ErrorGuardadoDistinto } from '#data/records/ErrorGuardadoDistinto'
import { ErrorDisco } from '#platform/BaseSqlite'
import { plataforma } from '#platform/Plataforma'
import type { Soltar } from '#platform/Sistema'
import { buscarOpcional } from '#registry'
import { avisarHecho, avisoAdvertencia, avisoError, mostrarDialogoAviso } from '../dialogs/avisos'
import { esTextoOculto } from '../fields/textoCampo'
import { NOMBRE } from './borradores'
import { type CamposDeTexto, limpiarCampos, revisarCampos } from './camposDeTexto'

/** What is wrong with which field. With a title it is also told in a dialog. */
export interface Falla<D> {
  campo: keyof D & string
  mensaje: string
  titulo?: string
}

interface OpcionesFormulario<D, R> {
  /** Its text fields, for `Campos` to draw and `guardar` to check, in this order. */
  campos?: CamposDeTexto<D>
  /** The first thing that is wrong, beyond that. */
  revisar?: (datos: D) => Falla<D> | undefined
  /** Under this title faults are told in a dialog, too. */
  tituloFalla?: string
  /**
   * Asks for what is still missing once all else is right, and writes it into the form; false where somebody went back. What is
   * saved is what stands there then.
   */
  completar?: () => Promise<boolean>
  /**
   * Answers what was saved; nothing when the user took it back or `marcar` told what is missing. `identidad` is a UUID that
   * stays the same until that has come about, through failures and restarts: under it a new document is written only once.
   */
  guardar: (datos: D, identidad: string) => Promise<R | undefined>
  /**
   * What was left half typed, as it is meant by now: an older version of the program may have written it, or what it changes has
   * changed meanwhile. `visto`: what stood in the fields of `conVisto` before somebody typed.
   */
  actualizar?: (escrito: Partial<D>, visto: Partial<D>) => Partial<D>
  conVisto?: readonly (keyof D & string)[]
  /** Whether that came about: the power may go out before anybody learns of it, and the draft is still there. */
  yaGuardado?: (identidad: string, datos: D) => Promise<boolean>
  /** Whether more than its fields would be gone with it: photos of what isn't saved yet. */
  conMas?: () => boolean
  /** The form begins anew: that goes, too. */
  alReiniciar?: () => void
  /** Told when saving fails. */
  alFallar?: string
  /** Who may only read sees the fields and can't change them. */
  puedeEditar?: () => boolean
}

/** Beside the fields of a draft; no field is called so. */
const IDENTIDAD = '#identidad'
const VISTO = '#visto'
const FECHA = '#fecha'

/** Fields by which people know what a form is about, the best first. */
const CON_NOMBRE = ['alias', 'nombre', 'referencia', 'concepto', 'nombreEmpresa', 'titulo']

/** What a form holds while somebody fills it in: fields as they are typed, what is wrong, whether it was touched. */
export class Formulario<D extends object, R = unknown> {
  datos: D
  falla: Falla<D> | undefined
  guardando = false
  /** Why the last try to save failed; nothing once it has come about. */
  sinGuardar: string | undefined
  /** What was typed before the program ended is back. */
  recuperado = false
  /** What it began with or, since then, what was saved last. */
  inicial: D
  /** What another one of its kind begins with. */
  vacio: D
  private identidad = ''
  /** The fault that was told in a dialog. */
  #dicha: Falla<D> | undefined
  /** Under way to the disk, where the draft is kept at all. */
  #borrador: Promise<void> | undefined
  /** While nobody knows yet whether what came back had been saved. */
  revision: Promise<boolean> | undefined

  constructor(
    inicial: D,
    private readonly opciones: OpcionesFormulario<D, R>,
  ) {
    this.inicial = inicial
    this.vacio = inicial
    this.datos = { ...inicial }
    makeAutoObservable<this, 'opciones'>(
      this,
      {
        // A field gets a new value, never another part of the old one: thousands of lines needn't be watched one by one.
        datos: observableShallow,
        falla: observableRef,
        inicial: observableRef,
        vacio: observableRef,
        opciones: false,
        revision: false,
      },
      { autoBind: true },
    )
  }

  get campos(): CamposDeTexto<D> {
    return this.opciones.campos ?? {}
  }

  get puedeEditar(): boolean {
    return this.opciones.puedeEditar?.() ?? true
  }

  /** What is wrong, unless a dialog has told it. */
  get porDecir(): string | undefined {
    return this.falla === this.#dicha ? undefined : this.falla?.mensaje
  }

  /** Whether leaving would lose something. */
  get tocado(): boolean {
    return Object.keys(this.cambios).length > 0
  }

  /** Whether leaving would lose something that no field holds. */
  get conMas(): boolean {
    return this.opciones.conMas?.() ?? false
  }

  /** The fields that differ from how the form began. */
  get cambios(): Partial<D> {
    const campos = Object.entries(toJS(this.datos)).filter(
      ([campo, valor]) => !compareStructural(valor, this.inicial[campo as keyof D]),
    )
    return Object.fromEntries(campos) as Partial<D>
  }

  /** What may lie on the disk in the clear. */
  private get sinSecretos(): object {
    const campos = Object.entries<{ tipo?: string } | undefined>(this.campos)
    const secretos = campos.filter(([, campo]) => esTextoOculto(campo?.tipo)).map(([nombre]) => nombre)
    return Object.fromEntries(Object.entries(this.cambios).filter(([nombre]) => !secretos.includes(nombre)))
  }

  /** What stood there before, where that matters after a restart. */
  private get visto(): Partial<D> | undefined {
    const campos = this.opciones.conVisto?.filter(campo => campo in this.cambios)
    return campos?.length
      ? (Object.fromEntries(campos.map(campo => [campo, this.inicial[campo]])) as Partial<D>)
      : undefined
  }

  /** What tells this half-filled form from others of its kind. */
  get nombre(): string {
    const datos = this.datos as Record<string, unknown>
    const nombre = CON_NOMBRE.map(campo => leerTexto(datos[campo]).trim()).find(Boolean)
    const { lineas } = datos
    return nombre ?? (Array.isArray(lineas) && lineas.length ? `${lineas.length} línea(s)` : 'Sin guardar')
  }

  cambiar<C extends keyof D>(campo: C, valor: D[C]) {
    this.datos[campo] = valor
    if (this.falla?.campo === campo) this.falla = undefined
  }

  /** What a field holds by itself, told late: no change of the user's. */
  completar<C extends keyof D>(campo: C, valor: D[C]) {
    if (campo in this.cambios) return
    this.inicial = { ...this.inicial, [campo]: valor }
    this.vacio = { ...this.vacio, [campo]: valor }
    this.datos[campo] = valor
  }

  /** What another device tells meanwhile shows, and is what counts, wherever nobody has typed. The answer ends it. */
  seguir(leer: () => Partial<D>): Soltar {
    return reaction(
      leer,
      datos => {
        for (const campo of Object.keys(datos) as (keyof D)[]) this.completar(campo, datos[campo]!)
      },
      { equals: compareStructural, fireImmediately: true },
    )
  }

  /** Shows a field as wrong; without a fault all are right. */
  marcar(falla: Falla<D> | undefined) {
    this.falla = falla
  }

  /** Begins anew, with other contents or with those it had. */
  reiniciar(inicial: D = this.inicial) {
    this.inicial = inicial
    this.datos = { ...inicial }
    this.identidad = ''
    this.falla = undefined
    this.sinGuardar = undefined
    this.recuperado = false
    this.opciones.alReiniciar?.()
  }

  /**
   * Answers what was saved. Nothing: all that was typed is still there, and `falla` tells the field. Fields in `menos` stay as
   * they were saved before, and what is typed in them is still to be saved. `callado` says a failure in no dialog: the page does.
   */
  async guardar(menos: readonly (keyof D)[] = [], callado = false): Promise<R | undefined> {
    if (this.guardando || !this.puedeEditar) return undefined
    const leer = (): D => {
      const guardados = menos.map(campo => [campo, this.inicial[campo]])
      return { ...toJS(this.datos), ...Object.fromEntries(guardados) }
    }
    let escritos = leer()
    const { revisar, tituloFalla: titulo, completar } = this.opciones
    const limpios = limpiarCampos(this.campos, escritos)
    const falla = revisarCampos(this.campos, limpios) ?? revisar?.(limpios)
    this.falla = falla && { titulo, ...falla }
    if (this.falla) {
      const { titulo, mensaje } = this.falla
      if (titulo) {
        this.#dicha = this.falla
        await mostrarDialogoAviso(titulo, mensaje, 'aviso')
      }
      return undefined
    }
    this.guardando = true
    try {
      if (this.revision && (await this.revision)) return undefined
      if (completar) {
        if (!(await completar())) return undefined
        escritos = leer()
      }
      runInAction(() => {
        this.identidad ||= nuevoUuid()
      })
      // Whoever finds the draft after a power cut must find the identity in it.
      if (this.#borrador) await Promise.resolve().then(() => this.#borrador)
      const guardado = await this.opciones.guardar(limpiarCampos(this.campos, escritos), this.identidad)
      if (guardado !== undefined) runInAction(() => this.darPorGuardado(escritos))
      return guardado
    } catch (error) {
      const { alFallar = 'No se pudo guardar. Tus datos siguen en el formulario.' } = this.opciones
      const yaEsta = error instanceof ErrorGuardadoDistinto
      // What is left here is another document.
      if (yaEsta) runInAction(() => this.separarDeLoGuardado())
      // Who hears that the disk is full can do something about it.
      const seExplica = yaEsta || error instanceof ErrorExplicado || error instanceof ErrorDisco
      const mensaje = seExplica ? error.message : alFallar
      runInAction(() => {
        this.sinGuardar = mensaje
      })
      if (!callado) await avisoError(mensaje, { error })
      return undefined
    } finally {
      runInAction(() => {
        this.guardando = false
      })
    }
  }

  private separarDeLoGuardado() {
    this.identidad = ''
    this.recuperado = false
  }

  /** What was typed while it was being saved is still to be saved. */
  private darPorGuardado(datos: D) {
    this.inicial = datos
    this.sinGuardar = undefined
    this.identidad = ''
    this.recuperado = false
  }

  /** Keeps what is typed under that key until it is saved or given up, and begins with what was kept before. */
  recordar(clave: string, alTerminar?: () => void): Soltar {
    const { preferencias } = plataforma()
    const deAntes = preferencias.leer(clave)
    this.recuperar(deAntes)
    this.#borrador = Promise.resolve()
    if (this.identidad && !this.guardando) this.revision = this.soltarGuardado()
    return reaction(
      () =>
        this.tocado
          ? escribirBorrador({
              ...this.sinSecretos,
              [IDENTIDAD]: this.identidad,
              [NOMBRE]: this.nombre,
              [VISTO]: this.visto,
            })
          : '',
      texto => {
        const escrito = texto ? preferencias.guardar(clave, texto) : preferencias.quitar(clave)
        this.#borrador = escrito.catch(error =>
          buscarOpcional('ConsolaSistema')?.logError({
            fuente: 'Formularios',
            mensaje: `No se guardó el borrador: ${error}`,
            traza: error,
          }),
        )
        if (!texto) alTerminar?.()
      },
      // All that it holds was saved in the meantime: it waits for nobody any more.
      { fireImmediately: deAntes !== undefined && !this.tocado },
    )
  }

  /** What had been saved is no work left to do. What has been added since, in the first moments, stays. */
  private async soltarGuardado(): Promise<boolean> {
    const { identidad } = this
    const escrito = toJS(this.datos)
    const guardado = await this.opciones.yaGuardado?.(identidad, escrito).catch(() => false)
    this.revision = undefined
    if (!guardado || identidad !== this.identidad) return false
    if (!compareStructural(toJS(this.datos), escrito)) {
      runInAction(() => this.separarDeLoGuardado())
      void avisoAdvertencia(new ErrorGuardadoDistinto().message)
      return true
    }
    runInAction(() => this.reiniciar())
    avisarHecho('Lo que escribiste antes de que se cerrara el programa sí se guardó.', 'Ya estaba guardado')
    return true
  }

  private recuperar(texto: unknown) {
    if (this.tocado || typeof texto !== 'string') return
    try {
      const { [IDENTIDAD]: identidad, [VISTO]: visto, ...campos } = leerObjeto(leerBorrador(texto))
      const deAntes = Object.entries(campos).filter(([campo]) => campo in this.datos)
      const escrito = Object.fromEntries(deAntes) as Partial<D>
      Object.assign(
        this.datos,
        this.opciones.actualizar?.(escrito, leerObjeto(visto) as Partial<D>) ?? escrito,
      )
      this.recuperado = this.tocado
      if (this.recuperado) this.identidad = leerTexto(identidad)
    } catch {
      // Written by another version: the form begins as usual.
    }
  }
}

/** JSON has no dates: they are marked, to be dates again. */
const escribirBorrador = (campos: object): string =>
  JSON.stringify(campos, function (this: Record<string, unknown>, nombre, valor) {
    return this[nombre] instanceof Date ? { [FECHA]: valor } : valor
  })

const leerBorrador = (texto: string): unknown =>
  JSON.parse(texto, (_, valor) => (valor?.[FECHA] ? new Date(valor[FECHA]) : valor))

/** The same form, for whoever knows only some of its fields. */
export const parteDe = <P extends object, D extends P, R>(formulario: Formulario<D, R>): Formulario<P, R> =>
  formulario as unknown as Formulario<P, R>
