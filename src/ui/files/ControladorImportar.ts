/*
 * Turns a chosen file or a pasted text into a preview, and the preview into an import that can be
 * undone. Both sources end in `leer`, which keeps the table and lets `entender` make `lectura` of
 * it; another choice of columns runs `entender` again on the same table. `importar` and `deshacer`
 * do their work inside `trabajar`, which shows the progress and lists the controller in `enMarcha`
 * meanwhile. A note in the preferences, written before an import and emptied after it, tells the
 * next controller of one that was cut off.
 */
import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { navegador } from '#nav/routes/navegador'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional } from '#registry'
import { avisarHecho, avisoAdvertencia, avisoError, avisoExito } from '../dialogs/avisos'
import { confirmar, elegirOpcion } from '../dialogs/dialogos'
import { Progreso } from '../dialogs/Progreso'
import { enUnaFrase } from '../text/enUnaFrase'
import { ArchivoIlegible } from './ArchivoIlegible'
import { columnasRecordadas, elegirColumna } from './columnasElegidas'
import { entregarArchivo } from './entregarArchivo'
import { type CeldaCsv, escribirCsv, TIPO_CSV } from './escribirCsv'
import { escribirXlsx, TIPO_XLSX } from './escribirXlsx'
import type { ColumnasElegidas, ErrorFila, Importacion, LecturaImportacion } from './importacion'
import { leerTablaAparte } from './leerTablaAparte'
import { pedirTextoPegado } from './pedirTextoPegado'
import type { FilasTabla } from './tabla'

const TITULO = { titulo: 'Importar' }
/**
 * One empty reading for all: it is replaced as a whole, and must not be changed in place.
 */
const NADA: LecturaImportacion<never> = { filas: [], errores: [], columnasSinUso: [] }

const FILAS_NOMBRADAS = 8

/** Their reasons are gone with the preview. */
function contarFuera(errores: readonly ErrorFila[]): string {
  // Rows 6 and 14 are named; from nine on only their number is told.
  const filas = errores.map(({ fila }) => String(fila))
  if (!filas.length) return ''
  if (filas.length > FILAS_NOMBRADAS) return `. No entraron ${filas.length} filas con error`
  return filas.length > 1 ? `. No entraron las filas ${enUnaFrase(filas)}` : `. No entró la fila ${filas[0]}`
}

/** Those at work, by their titles. */
const enMarcha = new Map<string, ControladorImportar<unknown>>()

/** A file on its way into the shop: chosen, looked over, brought in, and taken back where it was wrong. */
export class ControladorImportar<F> {
  nombreArchivo = ''
  lectura: LecturaImportacion<F> = NADA
  leyendo = false
  /**
   * Kept after the reading, so that another choice of columns doesn't need the file again.
   */
  #tabla: FilasTabla = []
  #elegidas: ColumnasElegidas = new Map()
  /** The file of an import that never came to its end: the power went, or the window was closed. */
  cortada = ''
  /** An import or its undoing is under way. */
  progreso: Progreso | undefined

  constructor(readonly importacion: Importacion<F>) {
    // `lectura` is watched by reference: replacing it is seen, changing a row inside it is not.
    // Methods are bound, as buttons are handed them without their object.
    makeAutoObservable(this, { importacion: false, lectura: observableRef }, { autoBind: true })
    const cortada = plataforma().preferencias.leer(this.claveCortada)
    if (typeof cortada === 'string') this.cortada = cortada
  }

  /**
   * The title is the key here as in `enMarcha`: two imports with the same title would share one
   * note and one place at work.
   */
  private get claveCortada() {
    return `importar.cortada.${this.importacion.titulo}`
  }

  /**
   * Saves the name for the next controller, and empties the field in this one: what it told of an
   * earlier import is outdated by a new import or an undoing.
   */
  private async anotarCortada(archivo: string) {
    await plataforma().preferencias.guardar(this.claveCortada, archivo)
    runInAction(() => {
      this.cortada = ''
    })
  }

  /** An import goes on when its page is left: whoever comes back finds it. */
  static de<F>(importacion: Importacion<F>): ControladorImportar<F> {
    // Only a controller inside `trabajar` is found here. Otherwise a new one begins, with an empty
    // preview.
    return (
      (enMarcha.get(importacion.titulo) as ControladorImportar<F> | undefined) ??
      new ControladorImportar(importacion)
    )
  }

  get ocupado() {
    return this.leyendo || this.progreso !== undefined
  }

  get hayUltima() {
    return this.importacion.hayUltima
  }

  /**
   * Rows with errors don't hold back the good ones.
   */
  get puedeImportar() {
    return this.lectura.filas.length > 0 && !this.ocupado
  }

  async descargarPlantilla() {
    const tipo = await elegirOpcion('Descargar plantilla', [
      { valor: 'xlsx', etiqueta: 'Excel (.xlsx)', icono: 'table_chart_outlined' },
      { valor: 'csv', etiqueta: 'CSV (.csv)', icono: 'description_outlined' },
    ])
    if (!tipo) return
    // A template without a CSV of its own gives the rows of its first sheet.
    const {
      nombreArchivo,
      hojas,
      csv = hojas[0]!.filas as readonly CeldaCsv[][],
    } = this.importacion.plantilla
    const archivo = {
      nombre: `${nombreArchivo}.${tipo}`,
      tipo: tipo === 'csv' ? TIPO_CSV : TIPO_XLSX,
      bytes: tipo === 'csv' ? escribirCsv(csv) : escribirXlsx(hojas),
    }
    if (await entregarArchivo(archivo, 'Plantilla guardada'))
      buscarOpcional('ControladorRecorridos')?.notificar('plantilla_descargada')
  }

  async elegirArchivo() {
    if (this.ocupado) return
    const [archivo] = await plataforma().sistema.elegirArchivos({ tipos: ['.xlsx', '.xls', '.csv', '.txt'] })
    if (archivo) await this.leer(archivo.nombre, archivo.bytes)
  }

  async pegar() {
    if (this.ocupado) return
    const texto = await pedirTextoPegado()
    if (texto) await this.leerPegado(texto)
  }

  async leerPegado(texto: string) {
    // Asked again, as other work may have begun while the text was being pasted. As bytes under a
    // .csv name, the text goes the same way as a file.
    if (!this.ocupado) await this.leer('Lista pegada.csv', new TextEncoder().encode(texto))
  }

  async leer(nombre: string, bytes: Uint8Array) {
    this.nombreArchivo = nombre
    // Emptied before reading: if the new file fails, no rows of the last one are left to import.
    this.lectura = NADA
    this.#elegidas = new Map()
    await this.entender(async () => {
      this.#tabla = await leerTablaAparte(bytes, nombre, this.importacion.plantilla.hojas[0]!.nombre)
    })
    // Remembered columns are looked up with the help of a first reading, so a list that has them
    // is understood twice.
    const recordadas = columnasRecordadas(this.importacion.titulo, this.lectura)
    if (!recordadas) return
    this.#elegidas = recordadas
    await this.entender()
  }

  /** The user says what the column in that place is; empty: nothing of use. */
  async usarColumna(lugar: number, campo: string) {
    if (this.ocupado) return
    this.#elegidas = elegirColumna(this.importacion.titulo, this.lectura, this.#elegidas, lugar, campo)
    await this.entender()
  }

  /**
   * `abrir` comes only with a new file. Run in here, its failures get the same notice as those of
   * the reading, and `leyendo` ends in either case.
   */
  private async entender(abrir?: () => Promise<void>) {
    this.leyendo = true
    try {
      await abrir?.()
      const lectura = await this.importacion.leer(this.#tabla, this.#elegidas)
      // After an await the method is no longer inside its MobX action, so each later change needs
      // one of its own.
      runInAction(() => {
        this.lectura = lectura
      })
    } catch (error) {
      // Only this error carries words meant for the user; any other gets a general sentence.
      const mensaje = error instanceof ArchivoIlegible ? error.message : 'No se pudo leer el archivo'
      return avisoError(mensaje, { ...TITULO, error })
    } finally {
      runInAction(() => {
        this.leyendo = false
      })
    }
    // A list with nothing but faulty rows isn't empty: its errors are there to be seen.
    if (!this.lectura.filas.length && !this.lectura.errores.length)
      await avisoAdvertencia('El archivo no trae filas', TITULO)
  }

  async importar() {
    if (!this.puedeImportar) return
    const { pagina } = navegador
    const progreso = new Progreso('Importando…')
    // Saved before the first row goes in: when the power goes, it is too late for it.
    await this.anotarCortada(this.nombreArchivo)
    const hecho = await this.trabajar(progreso, 'Error: ', () =>
      this.importacion.importar(this.lectura.filas, progreso),
    )
    // After a failure the note stays saved and the preview stays too, so the import can be tried
    // again.
    if (!hecho) return
    await this.anotarCortada('')
    const detenida = progreso.cancelado
    // An import stopped by the user keeps its preview, errors included, so they aren't told here.
    const fuera = detenida ? '' : contarFuera(this.lectura.errores)
    // A second press would bring everything in twice.
    if (!detenida)
      runInAction(() => {
        this.lectura = NADA
        this.nombreArchivo = ''
        this.#tabla = []
      })
    const { creados, actualizados, iguales } = hecho
    // With one created and row 6 faulty: "Creados 1, actualizados 0. No entró la fila 6".
    // Unchanged rows are mentioned only when there are some.
    const cuantos = `${detenida ? 'Se detuvo. ' : ''}Creados ${creados}, actualizados ${actualizados}${iguales ? `, sin cambios ${iguales}` : ''}${fuera}`
    // Somebody who is selling by now isn't to be led away, or asked anything.
    if (navegador.pagina !== pagina) return avisarHecho(cuantos, TITULO.titulo)
    await avisoExito(cuantos, TITULO)
    // Nor whoever went to the till right from there.
    if (!detenida && navegador.pagina === pagina) await this.importacion.alTerminar?.()
  }

  async deshacer() {
    if (this.ocupado || !this.hayUltima) return
    // Where there is nothing to tell of the last import, the undoing begins without a question.
    const que = await this.importacion.contarUltima?.()
    if (
      que &&
      !(await confirmar('Deshacer última importación', que, { confirmar: 'Deshacer', destructiva: true }))
    )
      return
    const progreso = new Progreso('Deshaciendo…')
    const cambios = await this.trabajar(progreso, 'No se pudo deshacer: ', () =>
      this.importacion.deshacerUltima(progreso),
    )
    // Zero changes are a result and are told; undefined means that the undoing failed.
    if (cambios === undefined) return
    await this.anotarCortada('')
    await avisoExito(cambios === 1 ? 'Se revirtió 1 cambio' : `Se revirtieron ${cambios} cambios`, TITULO)
  }

  /**
   * Gives what `tarea` gives, or undefined once its failure has been told. A task that itself ends
   * in undefined would look like a failed one.
   */
  private async trabajar<R>(
    progreso: Progreso,
    falla: string,
    tarea: () => Promise<R>,
  ): Promise<R | undefined> {
    this.progreso = progreso
    enMarcha.set(this.importacion.titulo, this as ControladorImportar<unknown>)
    try {
      return await tarea()
    } catch (error) {
      // Not awaited, so the controls are free again while the notice is still open.
      void avisoError(`${falla}${error instanceof Error ? error.message : error}`, { ...TITULO, error })
      return undefined
    } finally {
      enMarcha.delete(this.importacion.titulo)
      runInAction(() => {
        this.progreso = undefined
      })
    }
  }
}
