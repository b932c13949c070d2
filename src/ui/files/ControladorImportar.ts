import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { plataforma } from '#platform/Plataforma'
import { avisoAdvertencia, avisoError, avisoExito } from '../dialogs/avisos'
import { elegirOpcion } from '../dialogs/dialogos'
import { ArchivoIlegible } from './ArchivoIlegible'
import { entregarArchivo } from './entregarArchivo'
import { type CeldaCsv, escribirCsv, TIPO_CSV } from './escribirCsv'
import { escribirXlsx, TIPO_XLSX } from './escribirXlsx'
import type { Importacion, LecturaImportacion } from './importacion'
import { leerTabla } from './leerTabla'

const TITULO = { titulo: 'Importar' }
const NADA: LecturaImportacion<never> = { filas: [], errores: [], columnasSinUso: [] }

/** A file on its way into the shop: chosen, looked over, brought in, and taken back where it was wrong. */
export class ControladorImportar<F> {
  nombreArchivo = ''
  lectura: LecturaImportacion<F> = NADA
  /** An import or its undoing is under way. */
  ocupado = false
  /** 0 to 1 */
  progreso = 0

  constructor(readonly importacion: Importacion<F>) {
    makeAutoObservable(this, { importacion: false, lectura: observableRef }, { autoBind: true })
  }

  get puedeImportar() {
    return this.lectura.filas.length > 0 && !this.ocupado
  }

  async descargarPlantilla() {
    const tipo = await elegirOpcion('Descargar plantilla', [
      { valor: 'xlsx', etiqueta: 'Excel (.xlsx)', icono: 'table_chart_outlined' },
      { valor: 'csv', etiqueta: 'CSV (.csv)', icono: 'description_outlined' },
    ])
    if (!tipo) return
    const {
      nombreArchivo,
      hojas,
      csv = hojas[0]!.filas as readonly CeldaCsv[][],
    } = this.importacion.plantilla
    const entregada = await entregarArchivo({
      nombre: `${nombreArchivo}.${tipo}`,
      tipo: tipo === 'csv' ? TIPO_CSV : TIPO_XLSX,
      bytes: tipo === 'csv' ? escribirCsv(csv) : escribirXlsx(hojas),
    })
    if (entregada) await avisoExito('Plantilla lista para compartir', { titulo: 'Plantilla' })
  }

  async elegirArchivo() {
    const [archivo] = await plataforma().sistema.elegirArchivos({ tipos: ['.xlsx', '.xls', '.csv', '.txt'] })
    if (archivo) await this.leer(archivo.nombre, archivo.bytes)
  }

  async leer(nombre: string, bytes: Uint8Array) {
    this.nombreArchivo = nombre
    this.lectura = NADA
    const { plantilla, leer } = this.importacion
    try {
      this.lectura = leer(leerTabla(bytes, nombre, { hoja: plantilla.hojas[0]!.nombre }))
    } catch (error) {
      const mensaje = error instanceof ArchivoIlegible ? error.message : 'No se pudo leer el archivo'
      return avisoError(mensaje, { ...TITULO, error })
    }
    if (!this.lectura.filas.length && !this.lectura.errores.length)
      await avisoAdvertencia('El archivo no trae filas', TITULO)
  }

  async importar() {
    if (!this.puedeImportar) return
    const { filas } = this.lectura
    const hecho = await this.trabajar('Error: ', () =>
      this.importacion.importar(filas, hechas =>
        runInAction(() => {
          this.progreso = hechas / filas.length
        }),
      ),
    )
    if (!hecho) return
    // A second press would bring everything in twice.
    runInAction(() => {
      this.lectura = NADA
      this.nombreArchivo = ''
    })
    const fallidos = hecho.fallidos ? `, fallidos ${hecho.fallidos}` : ''
    await avisoExito(`Creados ${hecho.creados}, actualizados ${hecho.actualizados}${fallidos}`, TITULO)
    await this.importacion.alTerminar?.()
  }

  async deshacer() {
    if (this.ocupado || !this.importacion.hayUltima) return
    const cambios = await this.trabajar('Error al deshacer: ', () => this.importacion.deshacerUltima())
    if (cambios !== undefined) await avisoExito(`Se deshicieron ${cambios} cambios`, TITULO)
  }

  private async trabajar<R>(falla: string, tarea: () => Promise<R>): Promise<R | undefined> {
    this.ocupado = true
    this.progreso = 0
    try {
      return await tarea()
    } catch (error) {
      void avisoError(`${falla}${error instanceof Error ? error.message : error}`, { ...TITULO, error })
      return undefined
    } finally {
      runInAction(() => {
        this.ocupado = false
      })
    }
  }
}
