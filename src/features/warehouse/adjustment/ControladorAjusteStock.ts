/*
 * Holds the state of the stock adjustment page and writes what is entered there into the stock.
 * The form owns the data, lines included, and calls back into this class to check, complete and
 * save; `Renglones` works on those same lines. After a save `alGuardar` notes what was done and
 * readies the form for the next one.
 */
import { makeAutoObservable } from 'mobx'
import { ajusteRegistrado } from '#business/goods/ajusteRegistrado'
import { nuevoUuid } from '#data/database/ids'
import { esperaInternet } from '#data/sync/operaciones'
import { empezarOtro, Renglones } from '#features/catalogue/puertas'
import { buscar } from '#registry'
import { avisarGuardado } from '#ui/dialogs/avisarGuardado'
import { type Falla, Formulario } from '#ui/forms/Formulario'
import { contar } from '#ui/lists/NombreRegistros'
import { formatearCantidad } from '#ui/text/formato'
import { completarRenglones, type RenglonMovido } from '../completarRenglones'
import { confirmarSalida } from '../excedidos'
import { motivoAjuste, motivosDe } from '../motivos'
import { registrarAjusteStock } from '../registrarAjusteStock'

interface DatosAjuste {
  direccion: 'salida' | 'entrada'
  motivo: string
  nota: string
  lineas: readonly RenglonMovido[]
}

/**
 * The reason has to be one that `motivosDe` offers for this direction, since it is matched against
 * them only when the direction changes.
 */
const VACIO: DatosAjuste = { direccion: 'salida', motivo: 'MERMA', nota: '', lineas: [] }

/** Takes goods out of the stock or puts them in, and says why. */
export class ControladorAjusteStock {
  /**
   * The arrow functions look a method up when they are called, so it doesn't matter that these
   * fields are set before the constructor makes the class observable.
   */
  readonly f = new Formulario<DatosAjuste, readonly string[]>(VACIO, {
    revisar: () => this.revisar(),
    completar: () => this.completar(),
    guardar: (datos, uuid) => this.guardar(datos, uuid),
    yaGuardado: ajusteRegistrado,
    alFallar: 'No se pudo ajustar: inténtalo otra vez',
  })
  /**
   * The lines are read from the form and written back to it, so there is no second copy to keep in
   * step.
   */
  readonly renglones = new Renglones<RenglonMovido>({
    leer: () => this.f.datos.lineas,
    poner: lineas => this.f.cambiar('lineas', lineas),
    conVariantes: true,
  })
  /** What was done since the page opened, newest first. */
  hechos: readonly { id: string; texto: string }[] = []

  constructor() {
    // `autoBind` lets the page hand over `alGuardar` and `cambiarDireccion` as bare functions.
    makeAutoObservable(this, { f: false, renglones: false }, { autoBind: true })
  }

  /** With the product that another page named; what was half done goes on instead. */
  async empezar(articulo = '') {
    // Before the list has loaded a valid id might find nothing. An unknown or empty one leaves the
    // form as it is.
    await buscar('ListaArticulos').carga
    const { idUuid, nombre } = buscar('ListaArticulos').porUuid(articulo) ?? {}
    if (idUuid) this.f.completar('lineas', [{ clave: nuevoUuid(), articulo: idUuid, nombre, cantidad: 1 }])
  }

  cambiarDireccion(direccion: 'salida' | 'entrada') {
    const { datos, cambiar } = this.f
    cambiar('direccion', direccion)
    const motivos = motivosDe(direccion)
    // A reason that fits both directions stays; otherwise the first of the new ones takes its
    // place, as MERMA gives way to HALLAZGO for goods coming in.
    if (!motivos.some(({ valor }) => valor === datos.motivo)) cambiar('motivo', motivos[0]!.valor)
  }

  private revisar(): Falla<DatosAjuste> | undefined {
    const { todos, falta } = this.renglones
    const mensaje = todos.length ? falta : 'Elige el artículo.'
    return mensaje === undefined ? undefined : { campo: 'lineas', mensaje, titulo: 'Validación' }
  }

  private async completar(): Promise<boolean> {
    await buscar('ListaArticulos').carga
    // Right after the start nobody knew yet what there is.
    const falla = this.revisar()
    if (falla) this.f.marcar(falla)
    return !falla && completarRenglones(this.renglones, { conLote: true })
  }

  private async guardar(datos: DatosAjuste, uuid: string): Promise<readonly string[] | undefined> {
    const { direccion, motivo, nota, lineas } = datos
    const sale = direccion === 'salida'
    // Only goods going out need a yes; without it nothing is written, and `undefined` tells the
    // form so.
    if (sale && !(await confirmarSalida(this.renglones))) return undefined
    const ajustes = lineas.map(linea => ({
      articulo: this.renglones.articuloDe(linea)!,
      variante: linea.variante,
      lote: linea.lote,
      series: linea.series,
      delta: sale ? -linea.cantidad : linea.cantidad,
      nota: nota.trim(),
    }))
    // The same `uuid` on a second try keeps the goods from moving twice. The results are matched
    // to the lines by position.
    const hechos = await registrarAjusteStock(ajustes, motivo, { uuid })
    return hechos.map(({ stockAntes, stockDespues }, lugar) => {
      const cambio = [stockAntes, stockDespues].map(formatearCantidad).join(' → ')
      return `${this.renglones.nombreDe(lineas[lugar]!)}: ${cambio}`
    })
  }

  /** The next one mostly has the same reason. */
  alGuardar(hechos: readonly string[]) {
    // Put together before the form is readied for the next adjustment, while it still holds the
    // reason of this one.
    const porque = ` (${motivoAjuste(this.f.datos.motivo)}${esperaInternet() ? ', pendiente de subir' : ''})`
    this.hechos = [...hechos.map(texto => ({ id: nuevoUuid(), texto: texto + porque })), ...this.hechos]
    empezarOtro(this.f, this.renglones, { nota: '' })
    const [uno, ...otros] = hechos
    // One line is announced with its own text, several by their number; an empty list would have
    // nothing to show.
    const que = otros.length ? contar(hechos.length, ['artículo', 'artículos']) : uno!
    avisarGuardado(que, 'Ajuste pendiente', 'Ajuste guardado')
  }
}
