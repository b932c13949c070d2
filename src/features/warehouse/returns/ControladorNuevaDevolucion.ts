import { makeAutoObservable } from 'mobx'
import { Renglones } from '#features/catalogue/puertas'
import { buscar } from '#registry'
import { type Falla, Formulario } from '#ui/forms/Formulario'
import { excedidos } from '../excedidos'
import { obtenerIngresos } from '../receipts/ServicioIngresos'
import { completarSeries, pedirSeries, type RenglonConSeries } from '../serials/pedirSeries'
import type { Devolucion } from './Devolucion'
import { obtenerDevoluciones } from './ServicioDevoluciones'

interface RenglonDevolucion extends RenglonConSeries {
  readonly series: readonly string[]
}

interface DatosDevolucion {
  proveedor: string
  motivo: string
  referencia: string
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
      revisar: datos => this.revisar(datos),
      guardar: (datos, idUuid) => this.guardar(datos, idUuid),
      yaGuardado: uuid => obtenerDevoluciones().tiene(uuid),
      alFallar: 'No se pudo guardar la devolución. Tus datos siguen en el formulario.',
    },
  )
  readonly renglones = new Renglones<RenglonDevolucion>({
    leer: () => this.f.datos.lineas,
    poner: lineas => this.f.cambiar('lineas', lineas),
    nuevo: () => ({ series: [] }),
    conVariantes: true,
    // The supplier gives back as much as he charged.
    valor: (_, articulo) => (articulo ? obtenerIngresos().cobrado(articulo, this.f.datos.proveedor) : 0),
  })

  constructor() {
    makeAutoObservable(this, { f: false, renglones: false }, { autoBind: true })
  }

  private revisar({ proveedor, permitirNegativo }: DatosDevolucion): Falla<DatosDevolucion> | undefined {
    const falta = (campo: keyof DatosDevolucion, mensaje: string) => ({
      campo,
      mensaje,
      titulo: 'Validación',
    })
    const { todos, falta: defecto } = this.renglones
    if (!proveedor) return falta('proveedor', 'Elige el proveedor.')
    if (!todos.length) return falta('lineas', 'Agrega al menos un artículo.')
    if (defecto) return falta('lineas', defecto)
    const corto = permitirNegativo ? undefined : excedidos(todos)[0]?.articulo
    if (corto)
      return falta(
        'lineas',
        `No hay stock suficiente de ${corto.nombre}. Activa "Permitir dejar stock negativo" si de verdad salió.`,
      )
  }

  private async guardar(datos: DatosDevolucion, idUuid: string): Promise<Devolucion | undefined> {
    await Promise.all([buscar('ListaArticulos').carga, buscar('ListaProveedores').carga])
    // Right after the start nobody knew yet what there is.
    const falla = this.revisar(datos)
    if (falla) {
      this.f.marcar(falla)
      return undefined
    }
    if (!(await completarSeries(this.renglones))) return undefined
    const { proveedor, motivo, referencia, descontarDeuda, enEfectivo } = datos
    return obtenerDevoluciones().registrar({
      idUuid,
      proveedor: buscar('ListaProveedores').porUuid(proveedor)!,
      motivo: motivo.trim(),
      referencia: referencia.trim(),
      descontarDeuda,
      enEfectivo,
      lineas: this.renglones.todos.map(linea => ({
        ...linea,
        articulo: this.renglones.articuloDe(linea)!,
        variante: this.renglones.varianteDe(linea),
      })),
    })
  }

  /** Their value comes back in one way, if at all. */
  recibir(como: 'descontarDeuda' | 'enEfectivo', valor: boolean) {
    this.f.cambiar('descontarDeuda', valor && como === 'descontarDeuda')
    this.f.cambiar('enEfectivo', valor && como === 'enEfectivo')
  }

  async capturarSeries(renglon: RenglonDevolucion) {
    const { cantidad, series: escritas } = renglon
    const series = await pedirSeries({ nombre: this.renglones.nombreDe(renglon) }, cantidad, { escritas })
    if (series) this.renglones.cambiar(renglon, { series })
  }
}
