/*
 * Holds the form for goods that go back to a supplier, from the first line to the registered
 * return. The form keeps the data, while the line editor reads and writes its lines there, so both
 * work on one state. Before saving, the data are checked, the lines completed and checked again,
 * and somebody is asked how the value comes back, if that is still open. What a piece is worth is
 * worked out anew from supplier, batch and serial numbers unless a price was typed.
 */
import { makeAutoObservable } from 'mobx'
import { seVeCosto } from '#business/article/visibilidad'
import { puedeCobrar } from '#business/drawer/puedeCobrar'
import { apartadasDe, conApartadas } from '#business/goods/apartadas'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { pedirSeriesDeAqui } from '#business/goods/pedirSeriesDeAqui'
import { Renglones } from '#features/catalogue/puertas'
import { buscar } from '#registry'
import { elegirOpcion, ingresarTexto } from '#ui/dialogs/dialogos'
import { type Falla, Formulario } from '#ui/forms/Formulario'
import { formatearDinero, leerDinero } from '#ui/text/formato'
import { completarRenglones, type RenglonMovido } from '../completarRenglones'
import { excedidos } from '../excedidos'
import { obtenerIngresos } from '../receipts/ServicioIngresos'
import type { Devolucion } from './Devolucion'
import { obtenerDevoluciones } from './ServicioDevoluciones'

interface RenglonDevolucion extends RenglonMovido {
  readonly series: readonly string[]
  /** What he gives for one, VAT included, where somebody typed it. */
  readonly acreditado?: number
}

interface DatosDevolucion {
  proveedor: string
  motivo: string
  referencia: string
  /**
   * At most one of this and enEfectivo is true, as long as they are changed through recibir.
   */
  descontarDeuda: boolean
  /** The supplier gave their value in cash. */
  enEfectivo: boolean
  permitirNegativo: boolean
  lineas: readonly RenglonDevolucion[]
}

/** Goods on their way back to the supplier. */
export class ControladorNuevaDevolucion {
  readonly f = new Formulario<DatosDevolucion, Devolucion>(
    {
      proveedor: '',
      motivo: '',
      referencia: '',
      descontarDeuda: false,
      enEfectivo: false,
      permitirNegativo: buscar('PreferenciasApp').permitirStockNegativo,
      lineas: [],
    },
    {
      // These arrows look the methods up only when called, because the fields are set before the
      // constructor turns the methods into bound actions.
      revisar: datos => this.revisar(datos),
      completar: () => this.completar(),
      guardar: (datos, idUuid) => this.guardar(datos, idUuid),
      // It is asked by UUID, which works because guardar registers the return under the UUID that
      // the form gives it.
      yaGuardado: uuid => obtenerDevoluciones().tiene(uuid),
      alFallar: 'No se pudo guardar la devolución. Tus datos siguen en el formulario.',
    },
  )
  readonly renglones = new Renglones<RenglonDevolucion>({
    leer: () => this.f.datos.lineas,
    poner: lineas => this.f.cambiar('lineas', lineas),
    // A new line has no acreditado, so its value is looked up until somebody types one.
    nuevo: () => ({ series: [] }),
    conVariantes: true,
    // Since costoDe reads the supplier from the form on each call, choosing another one changes
    // the value of lines without a typed price.
    valor: renglon => this.costoDe(renglon),
  })

  constructor() {
    makeAutoObservable(this, { f: false, renglones: false }, { autoBind: true })
  }

  /**
   * Tells only the first thing that is wrong, supplier before lines and lines before stock;
   * undefined means that nothing is.
   */
  private revisar({ proveedor, permitirNegativo }: DatosDevolucion): Falla<DatosDevolucion> | undefined {
    const falta = (campo: keyof DatosDevolucion, mensaje: string) => ({
      campo,
      mensaje,
      titulo: 'Validación',
    })
    const { todos, falta: defecto } = this.renglones
    if (!buscar('ListaProveedores').sigue(proveedor)) return falta('proveedor', 'Elige el proveedor.')
    if (!todos.length) return falta('lineas', 'Agrega al menos un artículo.')
    if (defecto) return falta('lineas', defecto)
    // Where negative stock is allowed, nothing is compared; otherwise the first product that falls
    // short is named.
    const corto = permitirNegativo ? undefined : excedidos(this.renglones)[0]
    if (corto)
      return falta(
        'lineas',
        `No hay stock suficiente de ${corto.nombre}. Activa "Permitir dejar stock negativo" si de verdad salió.`,
      )
  }

  /** What there is of a line, and how much of that lies there for a customer. */
  existenciaDe(renglon: RenglonDevolucion): string {
    const { articulo = '', variante } = renglon
    return conApartadas(this.renglones.stockDe(renglon), apartadasDe(articulo, { variante }))
  }

  /** The supplier gives back as much as he charged for those. */
  costoDe(renglon: RenglonDevolucion): number {
    // A typed price wins, even 0: a supplier who gives nothing for a piece is not the same as a
    // price that nobody typed. A line without a known product counts as 0.
    const { acreditado, cantidad, lote, series, variante } = renglon
    const articulo = this.renglones.articuloDe(renglon)
    if (!articulo || acreditado !== undefined) return acreditado ?? 0
    const idIngreso =
      (lote && obtenerLotes().porUuid(lote)?.idIngreso) ||
      (series[0] && obtenerSeries().buscarSerie(articulo, series[0])?.idIngreso)
    // The receipt is that of the batch, or else that of the first serial number; further numbers
    // are not looked at. Where neither leads to one, the price is sought without a receipt.
    return obtenerIngresos().cobrado(articulo, this.f.datos.proveedor, {
      cantidad,
      idIngreso: idIngreso || undefined,
      lote,
      variante,
    })
  }

  async escribirCosto(renglon: RenglonDevolucion) {
    const escrito = await ingresarTexto({
      titulo: this.renglones.nombreDe(renglon),
      etiqueta: 'Lo que da por pieza, con IVA',
      tipo: 'dinero',
      inicial: this.costoDe(renglon).toFixed(2),
      // Text that is no amount counts as -1 and is refused, while 0 passes.
      validar: texto => ((leerDinero(texto) ?? -1) >= 0 ? undefined : 'Escribe cuánto da por cada una'),
    })
    if (escrito !== undefined) this.renglones.cambiar(renglon, { acreditado: leerDinero(escrito) })
  }

  /**
   * Resolves to true only if both checks pass, the lines were completed and the question about the
   * money got an answer.
   */
  private async completar(): Promise<boolean> {
    const { ingresos, lineas } = obtenerIngresos()
    await Promise.all(
      [buscar('ListaArticulos'), buscar('ListaProveedores'), ingresos, lineas].map(({ carga }) => carga),
    )
    // Right after the start nobody knew yet what there is.
    const cabe = () => {
      // Reads the form's data at each call, so the second check sees what completing the lines has
      // changed.
      const falla = this.revisar(this.f.datos)
      if (falla) this.f.marcar(falla)
      return !falla
    }
    // The first check comes before any question about the lines, so nobody fills in details for a
    // return that would be refused anyway.
    if (!cabe() || !(await completarRenglones(this.renglones, { conLote: true }))) return false
    // There may be enough of it, and too few of a size.
    return cabe() && this.preguntarDinero()
  }

  /** Goods that leave for nothing are easily forgotten. */
  private async preguntarDinero(): Promise<boolean> {
    const { descontarDeuda, enEfectivo, proveedor } = this.f.datos
    const { importe } = this.renglones
    // Nothing is asked where a way was already chosen or the lines are worth 0.
    if (descontarDeuda || enEfectivo || !importe) return true
    const cuanta = seVeCosto() ? `por ${formatearDinero(importe)} de` : 'por esta'
    const { deuda = 0 } = buscar('ListaProveedores').porUuid(proveedor) ?? {}
    const como = await elegirOpcion(`¿Qué da el proveedor ${cuanta} mercancía?`, [
      {
        valor: 'descontarDeuda' as const,
        etiqueta: deuda > 0 ? 'Se descuenta de lo que le debo' : 'Queda a mi favor',
        icono: 'receipt_long',
      },
      ...(puedeCobrar()
        ? [{ valor: 'enEfectivo' as const, etiqueta: 'Me lo devolvió en efectivo', icono: 'payments' }]
        : []),
      { valor: 'nada' as const, etiqueta: 'Nada, o mercancía nueva', icono: 'sync' },
    ])
    // "Nada" leaves both flags false and still goes on; only a dialog left without an answer stops
    // the return.
    if (como && como !== 'nada') this.recibir(como, true)
    return como !== undefined
  }

  /**
   * Each line is spread first, so that the product and variant found for it replace the values it
   * held, and its cost is fixed as costoDe tells it now.
   */
  private async guardar(datos: DatosDevolucion, idUuid: string): Promise<Devolucion | undefined> {
    const { proveedor, motivo, referencia, descontarDeuda, enEfectivo, lineas } = datos
    return obtenerDevoluciones().registrar({
      idUuid,
      proveedor: buscar('ListaProveedores').porUuid(proveedor)!,
      motivo: motivo.trim(),
      referencia: referencia.trim(),
      descontarDeuda,
      enEfectivo,
      lineas: lineas.map(linea => ({
        ...linea,
        articulo: this.renglones.articuloDe(linea)!,
        variante: this.renglones.varianteDe(linea),
        costo: this.costoDe(linea),
      })),
    })
  }

  /** Their value comes back in one way, if at all. */
  recibir(como: 'descontarDeuda' | 'enEfectivo', valor: boolean) {
    // Both flags are set on each call, so choosing one clears the other: ('enEfectivo', true)
    // gives false and true, and false for either way clears both.
    this.f.cambiar('descontarDeuda', valor && como === 'descontarDeuda')
    this.f.cambiar('enEfectivo', valor && como === 'enEfectivo')
  }

  async capturarSeries(renglon: RenglonDevolucion) {
    const { cantidad, series: escritas } = renglon
    const articulo = this.renglones.articuloDe(renglon)
    const nombre = this.renglones.nombreDe(renglon)
    // Numbers already entered are handed in again, under the name that the line shows. Without a
    // product nobody is asked, and without an answer the line keeps its numbers.
    const series = articulo && (await pedirSeriesDeAqui({ ...articulo, nombre }, cantidad, { escritas }))
    if (series) this.renglones.cambiar(renglon, { series })
  }
}
