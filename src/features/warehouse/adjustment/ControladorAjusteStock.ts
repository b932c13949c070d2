import { makeAutoObservable } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { mensajeDeError } from '#data/cloud/errores'
import { redondear3 } from '#data/database/valores'
import { elegirArticulo, elegirEscaneado } from '#features/catalogue/puertas'
import { buscar } from '#registry'
import { avisarHecho, avisoError, avisoValidacion } from '#ui/dialogs/avisos'
import { confirmarSiNo } from '#ui/dialogs/dialogos'
import { formatearCantidad } from '#ui/text/formato'
import { leerCantidadArticulo } from '../cantidadArticulo'
import { motivoAjuste, motivosDe } from '../motivos'
import { registrarAjusteStock } from '../registrarAjusteStock'

/** Takes goods out of the stock or puts them in, one article at a time, and says why. */
export class ControladorAjusteStock {
  private elegido: string | undefined
  direccion: 'salida' | 'entrada' = 'salida'
  motivo = 'MERMA'
  cantidad = '1'
  nota = ''
  guardando = false
  /** What was done since the page opened, newest first. */
  hechos: readonly { id: number; texto: string }[] = []

  constructor(articulo?: string) {
    this.elegido = articulo
    makeAutoObservable(this, {}, { autoBind: true })
  }

  /** As it is now: its stock follows each movement. */
  get articulo(): Articulo | undefined {
    return this.elegido ? buscar('ListaArticulos').porUuid(this.elegido) : undefined
  }

  elegir({ idUuid }: Articulo) {
    this.elegido = idUuid
  }

  async buscarArticulo() {
    const articulo = await elegirArticulo('Artículo a ajustar')
    if (articulo) this.elegir(articulo)
  }

  async escanear(codigo: string) {
    const articulo = await elegirEscaneado('Artículo a ajustar', codigo)
    if (articulo) this.elegir(articulo)
  }

  cambiarDireccion(direccion: 'salida' | 'entrada') {
    this.direccion = direccion
    const motivos = motivosDe(direccion)
    if (!motivos.some(({ valor }) => valor === this.motivo)) this.motivo = motivos[0]!.valor
  }

  async guardar() {
    const { articulo, motivo, nota } = this
    if (this.guardando) return
    if (!articulo) return avisoValidacion('Elige el artículo.')
    const cantidad = leerCantidadArticulo(this.cantidad, articulo)
    if (!cantidad)
      return avisoValidacion(
        articulo.permiteDecimales
          ? 'Escribe una cantidad mayor a cero.'
          : 'Escribe una cantidad entera mayor a cero.',
      )
    const delta = this.direccion === 'salida' ? -cantidad : cantidad
    const quedan = redondear3(articulo.stock + delta)
    const escrito = `Hay ${formatearCantidad(articulo.stock)} de ${articulo.nombre} y quedarían ${formatearCantidad(quedan)}.`
    if (delta < 0 && quedan < 0 && !(await confirmarSiNo('¿Salen más de las que hay?', escrito))) return
    this.guardando = true
    try {
      const [hecho] = await registrarAjusteStock([{ articulo, delta, nota: nota.trim() }], motivo)
      this.alGuardar(articulo, hecho!, motivo)
    } catch (error) {
      await avisoError(`No se pudo ajustar: ${mensajeDeError(error, 'inténtalo otra vez')}`, { error })
    } finally {
      this.terminar()
    }
  }

  private alGuardar({ nombre }: Articulo, { stockAntes, stockDespues }: Hecho, motivo: string) {
    const [antes, despues] = [stockAntes, stockDespues].map(formatearCantidad)
    const texto = `${nombre}: ${antes} → ${despues} (${motivoAjuste(motivo)})`
    this.hechos = [{ id: this.hechos.length, texto }, ...this.hechos]
    this.cantidad = '1'
    this.nota = ''
    avisarHecho(`Stock de ${nombre}: ${despues}`, 'Ajuste guardado')
  }

  private terminar() {
    this.guardando = false
  }
}

type Hecho = Awaited<ReturnType<typeof registrarAjusteStock>>[number]
