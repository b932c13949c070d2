import { makeAutoObservable, observableRef, reaction, runInAction, when } from 'mobx'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { mensajeDeError } from '#data/cloud/errores'
import { navegador } from '#nav/routes/navegador'
import { avisarHecho, avisoError, avisoValidacion, mostrarAviso } from '#ui/dialogs/avisos'
import { AjustesRotulos } from './AjustesRotulos'
import { dibujarEtiqueta } from './design/dibujarEtiqueta'
import type { Diseno } from './design/geometria'
import { elegirRollo } from './elegirRollo'
import { obtenerRotulos } from './ListaRotulos'
import { obtenerNiimbot } from './printer/ServicioNiimbot'
import { ROLLO_USUAL, type Rollo, rolloPorCodigo } from './Rollo'
import { type DisenoRotulo, type Rotulo, rolloDe, tituloRotulo } from './Rotulo'

const TITULO = 'Etiquetas de cable'
export const MAXIMO_COPIAS = 99

const VACIO: Diseno = { linea1: '', linea2: '', dobleCara: true }

/** Designs cable labels, prints them, and notes what came out. */
export class ControladorRotulos {
  diseno: Diseno = VACIO
  /** 0 where nothing that is a number has been typed. */
  copias = 1
  /** The saved label that is being changed. */
  editando: Rotulo | undefined
  /** How far the printer is. */
  progreso = ''
  ocupado = false
  readonly niimbot = obtenerNiimbot()
  readonly ajustes = new AjustesRotulos()
  readonly #soltar: () => void

  constructor() {
    makeAutoObservable(
      this,
      { diseno: observableRef, editando: observableRef, niimbot: false, ajustes: false },
      { autoBind: true },
    )
    this.#soltar = reaction(
      () => this.codigoDesconocido,
      codigo => codigo && void this.preguntarRollo(codigo),
      { fireImmediately: true },
    )
    void this.niimbot.reconectar()
  }

  alCerrar() {
    this.#soltar()
  }

  get codigoRollo(): string {
    return this.niimbot.chip?.codigo.trim() ?? ''
  }

  private get rolloDetectado(): Rollo | undefined {
    return rolloPorCodigo(this.codigoRollo, this.ajustes.asociados)
  }

  private get codigoDesconocido(): string {
    return this.rolloDetectado ? '' : this.codigoRollo
  }

  /** On what it is printed, and how that is known. */
  get rollo(): { medida: Rollo; porque: string } {
    const { rolloDetectado, editando } = this
    const { rolloManual } = this.ajustes
    if (rolloDetectado) return { medida: rolloDetectado, porque: 'Detectado por chip' }
    if (rolloManual) return { medida: rolloManual, porque: 'Elegido a mano' }
    if (editando) return { medida: rolloDe(editando), porque: 'El de esta etiqueta' }
    return { medida: ROLLO_USUAL, porque: 'Por defecto' }
  }

  /** Asked once for each kind of roll. */
  private async preguntarRollo(codigo: string) {
    const rollo = await elegirRollo(`Rollo nuevo (${codigo})`, this.rollo.medida, {
      mensaje:
        'La impresora detectó un rollo que no está en el catálogo. Elige su medida; se recordará para la próxima vez.',
      // The printer connects by itself, while somebody types his label.
      inesperada: true,
    })
    if (rollo) await this.ajustes.asociar(codigo, rollo)
  }

  async cambiarRollo() {
    const rollo = await elegirRollo('Medida del rollo', this.rollo.medida, {
      mensaje: 'Se usa cuando el rollo no trae chip o no se detecta.',
    })
    if (!rollo) return
    await this.ajustes.fijarRolloManual(rollo)
    if (this.codigoRollo) await this.ajustes.asociar(this.codigoRollo, rollo)
  }

  escribir(cambios: Partial<Diseno>) {
    this.diseno = { ...this.diseno, ...cambios }
  }

  fijarCopias(copias = 0) {
    this.copias = copias
  }

  get fallaCopias(): boolean {
    return this.copias < 1 || this.copias > MAXIMO_COPIAS
  }

  sumarCopias(cuantas: number) {
    this.copias = Math.min(Math.max(this.copias + cuantas, 1), MAXIMO_COPIAS)
  }

  editar(rotulo: Rotulo) {
    const { linea1, linea2, dobleCara } = rotulo
    this.editando = rotulo
    this.diseno = { linea1, linea2, dobleCara }
    this.copias = 1
    this.irA('disenar')
  }

  empezarDeNuevo() {
    this.editando = undefined
    this.diseno = VACIO
    this.copias = 1
  }

  private irA(pestana: string) {
    const { pagina } = navegador
    pagina?.fijarDestino({ ...pagina.consulta, pestana }, pagina.argumentos)
  }

  private get disenoCompleto(): DisenoRotulo {
    const { linea1, linea2, dobleCara } = this.diseno
    const { nombre, anchoMm, banderaMm, colaMm } = this.rollo.medida
    // Put right without a printer, a saved label is still for its own roll.
    const guardado = this.ajustes.rolloManual ? '' : (this.editando?.codigoRollo ?? '')
    return {
      linea1: linea1.trim(),
      linea2: linea2.trim(),
      dobleCara,
      codigoRollo: this.codigoRollo || guardado,
      nombreRollo: nombre,
      anchoMm,
      banderaMm,
      colaMm,
      densidad: this.ajustes.oscuridad,
    }
  }

  private async puede(titulo: string, diseno: Pick<Diseno, 'linea1' | 'linea2'>): Promise<boolean> {
    if (!diseno.linea1.trim()) {
      await avisoValidacion('Escribe el texto de la etiqueta.', { titulo: TITULO })
      return false
    }
    const permiso = await pedirPermiso('acc.etiquetas_cable.mutar', {
      titulo,
      lineas: [tituloRotulo(diseno)],
    })
    return permiso !== undefined
  }

  private async unaVez(accion: () => Promise<unknown>): Promise<void> {
    if (this.ocupado) return
    this.ocupado = true
    try {
      await accion()
    } finally {
      runInAction(() => {
        this.ocupado = false
        this.progreso = ''
      })
    }
  }

  /** To be asked first: nobody fetches the owner for what can't be printed. */
  private exigirImpresora(): boolean {
    if (this.niimbot.impresora) return true
    mostrarAviso('Niimbot', 'Conecta la impresora en la pestaña Impresora.')
    this.irA('impresora')
    return false
  }

  /** How many came out. Where that is fewer, the user has read why. */
  private async sacar(diseno: Diseno, rollo: Rollo, copias: number): Promise<number> {
    let impresas = 0
    const avanzar = (cuantas: number) => {
      impresas = cuantas
      runInAction(() => {
        this.progreso = `Imprimiendo ${cuantas} de ${copias}…`
      })
    }
    try {
      const { filas } = dibujarEtiqueta(diseno, rollo, this.ajustes)
      avanzar(0)
      await this.niimbot.imprimir({ filas, copias, oscuridad: this.ajustes.oscuridad, alAvanzar: avanzar })
    } catch (error) {
      const salieron = impresas ? ` Salieron ${impresas} de ${copias}.` : ''
      await avisoError(`${mensajeDeError(error)}${salieron}`, { titulo: 'Niimbot', error })
    }
    return impresas
  }

  /** Its link may be gone by the time when what came out is noted. */
  private get nombreImpresora(): string {
    const { ultima } = this.niimbot
    return ultima ? `${ultima.nombre} (${ultima.id})` : ''
  }

  /** With `editado` what was printed is that saved label as it stands in `diseno` now. */
  private async anotar(
    diseno: DisenoRotulo | Rotulo,
    copias: number,
    editado?: Rotulo,
  ): Promise<Rotulo | undefined> {
    try {
      const lista = obtenerRotulos()
      const impreso = editado ? await lista.cambiarDiseno(editado, diseno) : diseno
      return await lista.anotarImpresion(impreso, { copias, impresora: this.nombreImpresora })
    } catch (error) {
      const mensaje = `Se imprimió, pero no se guardó en el historial: ${mensajeDeError(error)}`
      await avisoError(mensaje, { titulo: TITULO, error })
      return undefined
    }
  }

  /** What stands in the form. Of a saved label its changes are saved, too. */
  imprimir(): Promise<void> {
    return this.unaVez(async () => {
      const { disenoCompleto: diseno, editando, copias } = this
      if (this.fallaCopias)
        return avisoValidacion(`Escribe cuántas copias, de 1 a ${MAXIMO_COPIAS}.`, { titulo: TITULO })
      if (!this.exigirImpresora() || !(await this.puede('Imprimir etiqueta', diseno))) return
      const impresas = await this.sacar(diseno, this.rollo.medida, copias)
      if (!impresas) return
      const guardada = await this.anotar(diseno, impresas, editando)
      if (!guardada) return
      if (impresas < copias) return this.seguirCon(guardada, copias - impresas)
      this.empezarDeNuevo()
      avisarHecho('Etiqueta impresa y guardada en el historial')
    })
  }

  /** The others are one press away, and belong to the same label. */
  private seguirCon(rotulo: Rotulo, faltan: number) {
    this.editando = rotulo
    this.copias = faltan
  }

  guardarSinImprimir(): Promise<void> {
    return this.unaVez(async () => {
      const { disenoCompleto: diseno, editando } = this
      if (!editando || !(await this.puede('Editar etiqueta', diseno))) return
      // How dark this device would print says nothing about a label that it didn't.
      await obtenerRotulos().cambiarDiseno(editando, { ...diseno, densidad: editando.densidad })
      this.empezarDeNuevo()
      avisarHecho('Cambios guardados')
      this.irA('historial')
    })
  }

  /** As it was, on its own roll. Chosen while others come out, it is next. */
  async reimprimir(rotulo: Rotulo, copias: number): Promise<void> {
    while (this.ocupado) await when(() => !this.ocupado)
    return this.unaVez(async () => {
      if (!this.exigirImpresora() || !(await this.puede('Reimprimir etiqueta', rotulo))) return
      const impresas = await this.sacar(rotulo, rolloDe(rotulo), copias)
      if (impresas && (await this.anotar(rotulo, impresas)) && impresas === copias)
        avisarHecho('Reimpresión registrada')
    })
  }

  imprimirPrueba(): Promise<void> {
    const prueba = { linea1: 'PRUEBA', linea2: 'Tiendora', dobleCara: true }
    return this.unaVez(() => this.sacar(prueba, this.rollo.medida, 1))
  }
}
