import { makeAutoObservable, observableRef, observableShallow, runInAction } from 'mobx'
import { guardarPrivacidadAvisada } from '#data/settings/avisoPrivacidad'
import { guardarNovedadesVistas } from '#data/settings/novedadesVistas'
import { requiereAsistenteInicial } from '#data/settings/requiereAsistenteInicial'
import { guardarVersionTerminos, terminosVigentesAceptados } from '#data/settings/terminos'
import { modulosConPermisos } from '#features/settings/permisosModulo'
import { moduloListo } from '#nav/access/moduloListo'
import { moduloActivo, moduloDelCatalogo } from '#nav/access/modulos'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional } from '#registry'
import { avisoError, avisos, mostrarBannerAviso } from '#ui/dialogs/avisos'
import {
  type ArticuloSugerido,
  articuloDeSugerido,
  articulosIniciales,
  CATALOGO_CARGADO,
  claveArticuloSugerido,
} from '../articulosSugeridos'
import {
  type DatosNegocio,
  type ErrorDatosNegocio,
  guardarDatosNegocio,
  leerDatosNegocio,
  revisarDatosNegocio,
} from '../datosNegocio'
import { esGiro } from '../giros'
import { modulosElegidos } from '../modulosAsistente'
import { descargarSugeridos, publicarTipoNegocio } from '../nubeAsistente'

const CLAVES = {
  giro: 'onboarding.tipo_negocio',
  completado: 'onboarding.completado',
  catalogo: CATALOGO_CARGADO,
}

const REVISAR = 'Revisa tus datos'

interface OpcionesAsistente {
  /** The business is set up already, and its owner looks at it again. */
  reabrir?: boolean
  /** Where other suggestions than our own come from. */
  descargar?: typeof descargarSugeridos
}

const anotar = (mensaje: string) => (traza: unknown) =>
  buscarOpcional('ConsolaSistema')?.logWarn({ fuente: 'Asistente', mensaje, traza })

const importar = async (elegidos: readonly ArticuloSugerido[]) =>
  (await import('../importarCatalogoInicial')).importarCatalogoInicial(elegidos)

/** The first-run wizard: who the business is, what kind, with which modules and products it starts. */
export class ControladorAsistente {
  paso = 1
  /** Something is being saved: nothing can be pressed twice. */
  ocupado = false
  datos: DatosNegocio = leerDatosNegocio()
  /** As they were when somebody last saved them here. */
  private asentados = JSON.stringify(this.datos)
  errorDatos: ErrorDatosNegocio | undefined
  readonly terminosYaAceptados: boolean
  terminosAceptados: boolean
  giro: string
  /** Modules switched by hand, beyond those of the type. */
  elegidos: Record<string, boolean> = {}
  catalogoActivo = true
  articulos: readonly ArticuloSugerido[] = []
  seleccion = new Set<string>()
  /** From then on the list stays as it is. */
  seleccionTocada = false
  catalogoCargando = false
  productosImportados = 0
  readonly reabrir: boolean
  private readonly descargar: typeof descargarSugeridos
  private solicitudCatalogo = 0
  /** Of a business that is set up already: with it stay all modules that it has, also those that aren't shown here. */
  private readonly giroDeAntes: string | undefined

  constructor({ reabrir = false, descargar = descargarSugeridos }: OpcionesAsistente = {}) {
    const { preferencias } = plataforma()
    const guardado = preferencias.leer(CLAVES.giro)
    const { giro } = buscar('ServicioModulos')
    // Its address leads here, too: a step back or forward in the browser, or a link.
    this.reabrir = reabrir || !requiereAsistenteInicial()
    this.descargar = descargar
    this.terminosYaAceptados = terminosVigentesAceptados()
    this.terminosAceptados = this.terminosYaAceptados
    // It may have been changed since, under "Módulos".
    this.giro = [giro, guardado].find(esGiro) ?? 'abarrotes'
    this.giroDeAntes = this.reabrir ? this.giro : undefined
    makeAutoObservable<this, 'descargar' | 'solicitudCatalogo' | 'giroDeAntes' | 'asentados'>(
      this,
      {
        errorDatos: observableRef,
        articulos: observableRef,
        seleccion: observableShallow,
        reabrir: false,
        terminosYaAceptados: false,
        descargar: false,
        solicitudCatalogo: false,
        giroDeAntes: false,
        asentados: false,
      },
      { autoBind: true },
    )
    this.seleccionarGiro(this.giro)
  }

  /** What "Aplicar" puts into force. */
  get modulos() {
    return modulosElegidos(this.giro, this.elegidos)
  }

  get modulosActivos(): number {
    const { interruptores } = buscar('ServicioModulos')
    // As "Módulos" counts them.
    return Object.entries(interruptores).filter(([clave, encendido]) => encendido && moduloListo(clave))
      .length
  }

  get puedeOmitir(): boolean {
    return this.terminosAceptados && !this.ocupado
  }

  irAPaso(paso: number) {
    if (!this.ocupado) this.paso = paso
  }

  /** One step back inside the wizard; false where leaving it is what is left to do. */
  retroceder(): boolean {
    if (this.paso === 2 || this.paso === 3) {
      this.irAPaso(this.paso - 1)
      return true
    }
    // Nobody works here without having read the terms.
    return this.paso === 1 && !this.terminosYaAceptados && !this.reabrir
  }

  cambiarDato(campo: keyof DatosNegocio, valor: string) {
    this.datos[campo] = valor
    if (this.errorDatos?.campo === campo) this.errorDatos = undefined
  }

  alternarTerminos() {
    if (!this.ocupado) this.terminosAceptados = !this.terminosAceptados
  }

  /** On with the second step; what was typed is saved meanwhile. */
  continuarBienvenida() {
    if (!this.terminosAceptados || !this.revisarDatos()) return
    this.paso = 2
    this.asentados = JSON.stringify(this.datos)
    // What it says has just been mended.
    if (avisos.banner?.titulo === REVISAR) avisos.quitar(avisos.banner.id)
    void this.guardarTerminos()
    guardarDatosNegocio(this.datos).catch(anotar('Los datos del negocio se guardarán al terminar'))
  }

  private revisarDatos(): boolean {
    this.errorDatos = revisarDatosNegocio(this.datos)
    if (!this.errorDatos) return true
    const { mensaje } = this.errorDatos
    mostrarBannerAviso({ titulo: REVISAR, mensaje, tono: 'aviso', segundos: 4 })
    return false
  }

  /** Leaving now would lose what he has typed. */
  tieneSinGuardar(): boolean {
    return this.paso === 1 && JSON.stringify(this.datos) !== this.asentados
  }

  /** Whoever leaves with something typed says what becomes of it; false: he stays. */
  async dejar(): Promise<boolean> {
    const { preguntarSalida } = await import('#ui/dialogs/preguntarSalida')
    const respuesta = await preguntarSalida()
    if (respuesta !== 'guardar') return respuesta === 'salir'
    if (!this.revisarDatos()) return false
    try {
      await guardarDatosNegocio(this.datos)
      return true
    } catch (error) {
      await avisoError('No se pudo guardar. Inténtalo otra vez.', { error })
      return false
    }
  }

  /** What he has typed about the business stays, wherever he goes from here. */
  async guardarEscrito() {
    if (JSON.stringify(this.datos) !== JSON.stringify(leerDatosNegocio()))
      await guardarDatosNegocio(this.datos)
  }

  seleccionarGiro(giro: string) {
    this.giro = giro
    this.elegidos = giro === this.giroDeAntes ? { ...buscar('ServicioModulos').interruptores } : {}
    const yaCargado = () => Boolean(plataforma().preferencias.leer(CLAVES.catalogo))
    // Whoever only corrects his telephone wants no eggs without a price among his own goods.
    const conPropios = () => buscar('ListaArticulos').todos.length > 0
    this.catalogoActivo = !(this.reabrir && (yaCargado() || conPropios()))
    this.seleccionTocada = false
    this.ponerArticulos(articulosIniciales(giro))
    void this.buscarCatalogo(giro)
  }

  elegirModulo(clave: string, encendido: boolean) {
    this.elegidos[clave] = encendido
  }

  alternarCatalogo() {
    if (!this.ocupado) this.catalogoActivo = !this.catalogoActivo
  }

  elegirArticulo(articulo: ArticuloSugerido, elegido: boolean) {
    this.seleccionTocada = true
    const clave = claveArticuloSugerido(articulo)
    if (elegido) this.seleccion.add(clave)
    else this.seleccion.delete(clave)
  }

  elegirTodos(elegidos: boolean) {
    this.seleccionTocada = true
    this.seleccion = new Set(elegidos ? this.articulos.map(claveArticuloSugerido) : [])
  }

  /** Puts all choices into force, and leads to the last step. */
  async aplicar() {
    if (this.ocupado) return
    this.ocupado = true
    try {
      await guardarDatosNegocio(this.datos)
      const modulos = await this.conPermisos()
      const elegidos = this.articulos.filter(a => this.seleccion.has(claveArticuloSugerido(a)))
      const importados = this.catalogoActivo ? await importar(elegidos) : 0
      await this.terminar(this.giro, modulos, importados ? elegidos : [])
      runInAction(() => {
        this.productosImportados = importados
        this.paso = 4
      })
    } catch (error) {
      await avisoError('No se pudo preparar tu negocio. Tus datos siguen aquí: inténtalo otra vez.', {
        error,
      })
    } finally {
      this.liberar()
    }
  }

  /** Straight to work, with the essentials. True when the wizard is done. */
  async omitir(): Promise<boolean> {
    if (!this.puedeOmitir) return false
    this.ocupado = true
    try {
      await this.guardarTerminos()
      if (this.reabrir) {
        // Who only looked at it again keeps the business as it is.
        await this.guardarEscrito()
        return true
      }
      await guardarDatosNegocio(this.datos)
      await this.terminar('otro', modulosElegidos('otro', {}))
      return true
    } catch (error) {
      await avisoError('No se pudo guardar. Inténtalo otra vez.', { error })
      return false
    } finally {
      this.liberar()
    }
  }

  alCerrar() {
    this.solicitudCatalogo += 1
  }

  private liberar() {
    this.ocupado = false
  }

  private ponerArticulos(articulos: readonly ArticuloSugerido[]) {
    this.articulos = articulos
    this.seleccion = new Set(articulos.map(claveArticuloSugerido))
  }

  /** What the cloud suggests takes the place of our own list, unless the user has been at it. */
  private async buscarCatalogo(giro: string) {
    const solicitud = ++this.solicitudCatalogo
    if (giro === 'otro') return
    this.catalogoCargando = true
    const sugeridos = await this.descargar(giro).catch(() => [])
    runInAction(() => {
      if (solicitud !== this.solicitudCatalogo) return
      this.catalogoCargando = false
      if (sugeridos.length > 0 && !this.seleccionTocada && !this.ocupado) this.ponerArticulos(sugeridos)
    })
  }

  /** Only the monitoring is of no use without its permission. What is on already was asked for then, and stays. */
  private async conPermisos() {
    const mapa = { ...this.modulos }
    for (const clave of modulosConPermisos) {
      if (!moduloActivo(mapa, clave) || buscar('ServicioModulos').activo(clave)) continue
      const { asegurarPermisosModulo } = await import('#features/settings/modules/permisosDispositivo')
      const dado = await asegurarPermisosModulo(clave, moduloDelCatalogo(clave)!.titulo)
      if (!dado && clave === 'monitoreo') mapa.monitoreo = false
    }
    return mapa
  }

  private async guardarTerminos() {
    await Promise.all([guardarVersionTerminos(), guardarPrivacidadAvisada()])
  }

  /** All at once: a device that dies here asks again, or is ready. */
  private async terminar(
    giro: string,
    modulos: Readonly<Record<string, boolean>>,
    catalogo: readonly ArticuloSugerido[] = [],
  ) {
    const { preferencias } = plataforma()
    const servicio = buscar('ServicioModulos')
    await Promise.all([
      this.guardarTerminos(),
      servicio.fijarGiro(giro),
      servicio.guardar(modulos),
      preferencias.guardar(CLAVES.giro, giro),
      catalogo.length &&
        preferencias.guardar(CLAVES.catalogo, catalogo.map(uno => articuloDeSugerido(uno).nombre).join('\n')),
      preferencias.guardar(CLAVES.completado, true),
      guardarNovedadesVistas(),
    ])
    void publicarTipoNegocio(giro).catch(anotar('El giro no llegó a la nube'))
  }
}
