/*
 * Holds what the AI settings page shows and edits. Loading puts the cloud's answer in config and a
 * copy that can be edited in the form f; cambiar and mover change only the form, so config stays
 * what the cloud last told. Saving sends the form, then alGuardar wipes the typed keys and loads
 * again. Results of key tests are kept beside the form, by engine, and last until the key is
 * edited or the settings are loaded anew.
 */
import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { ErrorApi } from '#data/cloud/errores'
import { mensajeIa } from '#data/cloud/mensajeIa'
import { avisarHecho, avisoError } from '#ui/dialogs/avisos'
import { Formulario } from '#ui/forms/Formulario'
import type { ConfiguracionIa, ProveedorIa } from './ConfiguracionIa'
import { type ResultadoPruebaIa, ServicioConfigIa, soloEscrito } from './ServicioConfigIa'

const TITULO = 'Inteligencia artificial'

/** What can be changed of an engine. */
export interface MotorEditado {
  readonly proveedor: string
  readonly activo: boolean
  readonly modelo: string
  /** Typed anew. It is nowhere else, and gone with the page. */
  readonly llave: string
  readonly borrarLlave: boolean
}

interface DatosIa {
  motores: readonly MotorEditado[]
  ocrLocalActivo: boolean
  segundos: number
}

/**
 * The key starts blank because the cloud never sends it; a blank one is left out when saving,
 * which keeps the stored key.
 */
const datosDe = ({ proveedores, ocrLocalActivo, segundos }: ConfiguracionIa): DatosIa => ({
  motores: proveedores.map(({ proveedor, activo, modelo }) => ({
    proveedor,
    activo,
    modelo,
    llave: '',
    borrarLlave: false,
  })),
  ocrLocalActivo,
  segundos,
})

/** Which engines read the papers of the business, and with whose key. All of it lives in the cloud. */
export class ControladorConfigIa {
  config: ConfiguracionIa | undefined
  cargando = true
  falla = ''
  readonly #servicio = new ServicioConfigIa()
  private resultados = new Map<string, ResultadoPruebaIa>()
  readonly f = new Formulario<DatosIa, string>(
    { motores: [], ocrLocalActivo: true, segundos: 25 },
    { guardar: datos => this.guardar(datos) },
  )

  constructor() {
    // config is replaced whole, so only its reference is watched, and the form is left out of this
    // store. The methods are bound because the page passes some of them on bare, such as mover and
    // cargar.
    makeAutoObservable(this, { config: observableRef, f: false }, { autoBind: true })
    void this.cargar()
  }

  async cargar(): Promise<void> {
    this.cargando = true
    try {
      const config = await this.#servicio.cargarConfigIa()
      // What follows an await is no longer inside the action, hence runInAction for each change of
      // state.
      runInAction(() => this.poner(config))
    } catch (error) {
      // A refusal by role gets its own message. In any failure config stays as it was, so settings
      // already loaded don't vanish.
      const negada = error instanceof ErrorApi && error.estado === 403
      runInAction(() => {
        this.falla = negada
          ? 'Solo un administrador puede ver esta configuración.'
          : mensajeIa(error, 'No se pudo cargar la configuración')
      })
    } finally {
      runInAction(() => {
        this.cargando = false
      })
    }
  }

  private poner(config: ConfiguracionIa) {
    this.config = config
    this.falla = ''
    this.resultados.clear()
    this.f.reiniciar(datosDe(config))
  }

  get conLlavePropia(): boolean {
    return Boolean(this.config?.proveedores.some(({ origenLlave }) => origenLlave === 'bd'))
  }

  /**
   * Looked up by id and not by position, as the engines in the form may have been moved since the
   * load.
   */
  datosDe({ proveedor }: MotorEditado): ProveedorIa | undefined {
    return this.config?.proveedores.find(uno => uno.proveedor === proveedor)
  }

  resultadoDe({ proveedor }: MotorEditado): ResultadoPruebaIa | undefined {
    return this.resultados.get(proveedor)
  }

  cambiar({ proveedor }: MotorEditado, cambios: Partial<MotorEditado>) {
    // What was said of the former key holds for no other.
    if ('llave' in cambios) this.resultados.delete(proveedor)
    this.f.cambiar(
      'motores',
      this.f.datos.motores.map(motor => (motor.proveedor === proveedor ? { ...motor, ...cambios } : motor)),
    )
  }

  /**
   * The target counts in the list without the moved engine: with A, B, C, moving 0 to 2 leaves B,
   * C and then gives B, C, A. A start past the end changes nothing.
   */
  mover(desde: number, hasta: number) {
    const motores = [...this.f.datos.motores]
    const [movido] = motores.splice(desde, 1)
    if (movido) this.f.cambiar('motores', motores.toSpliced(hasta, 0, movido))
  }

  /** Tries the key that is typed, or the one that is kept. */
  async probar(motor: MotorEditado): Promise<void> {
    const { proveedor, llave, modelo } = motor
    let resultado: ResultadoPruebaIa
    try {
      resultado = await this.#servicio.probarLlaveProveedor(proveedor, llave, modelo)
    } catch (error) {
      // A failed request becomes a result like any other, so the card has something to show and
      // the caller needs no catch.
      resultado = { ok: false, mensaje: mensajeIa(error, 'No se pudo probar la llave') }
    }
    runInAction(() => this.resultados.set(proveedor, resultado))
  }

  private async guardar({ motores, ocrLocalActivo, segundos }: DatosIa): Promise<string | undefined> {
    const { cifradoDisponible = true } = this.config ?? {}
    // Without encryption no key is sent. This remembers that one was typed, so that the final
    // message can say it was left out.
    const omitidas = !cifradoDisponible && motores.some(({ llave }) => llave.trim())
    // The place in the list becomes the order, counted from 1. Deleting goes before typing: if
    // both are set, only borrarLlave is sent. Spreading false adds no field.
    const proveedores = motores.map(({ proveedor, modelo, activo, llave, borrarLlave }, lugar) => ({
      proveedor,
      modelo,
      activo,
      orden: lugar + 1,
      ...(cifradoDisponible && !borrarLlave && soloEscrito({ apiKey: llave })),
      ...(cifradoDisponible && borrarLlave && { borrarLlave: true as const }),
    }))
    try {
      await this.#servicio.guardarConfigIa({ proveedores, ocrLocalActivo, timeoutMs: segundos * 1000 })
    } catch (error) {
      // The error is told here, and undefined takes the place of the success message.
      await avisoError(mensajeIa(error, 'No se pudo guardar'), { titulo: TITULO, error })
      return undefined
    }
    return omitidas
      ? 'Guardado (llaves omitidas: falta CONFIG_CIFRADO_KEY en el servidor).'
      : 'Configuración guardada'
  }

  /** The typed keys go at once, and the cloud tells how things stand now. */
  async alGuardar(mensaje: string): Promise<void> {
    const motores = this.f.datos.motores.map(motor => ({ ...motor, llave: '', borrarLlave: false }))
    // The keys are wiped before the reload, so they are gone from the form even if that fails.
    this.f.reiniciar({ ...this.f.datos, motores })
    avisarHecho(mensaje, TITULO)
    await this.cargar()
  }
}
