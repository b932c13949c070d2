import { makeAutoObservable } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { redondear3 } from '#data/database/valores'
import { elegirArticulo, elegirEscaneado } from '#features/catalogue/puertas'
import { buscar } from '#registry'
import { ingresarTexto } from '#ui/dialogs/dialogos'
import { type Falla, Formulario } from '#ui/forms/Formulario'
import { obtenerIngresos } from '../receipts/ServicioIngresos'
import { leerSeriesCapturadas } from '../series'
import type { Devolucion } from './Devolucion'
import { obtenerDevoluciones } from './ServicioDevoluciones'

export interface Renglon {
  /** UUID of the product. */
  articulo: string
  cantidad: number
  series: readonly string[]
}

interface DatosDevolucion {
  proveedor: string
  motivo: string
  referencia: string
  descontarDeuda: boolean
  permitirNegativo: boolean
  lineas: readonly Renglon[]
}

export const articuloDe = ({ articulo }: Renglon): Articulo | undefined =>
  buscar('ListaArticulos').porUuid(articulo)

function revisar({
  proveedor,
  lineas,
  permitirNegativo,
}: DatosDevolucion): Falla<DatosDevolucion> | undefined {
  const falta = (campo: keyof DatosDevolucion, mensaje: string) => ({ campo, mensaje, titulo: 'Validación' })
  if (!proveedor) return falta('proveedor', 'Elige el proveedor.')
  if (!lineas.length) return falta('lineas', 'Agrega al menos un artículo.')
  // Right after the start nobody knows yet what there is: saving waits for it, and looks again.
  if (!buscar('ListaArticulos').cargada) return undefined
  if (lineas.some(linea => !articuloDe(linea)))
    return falta('lineas', 'Un artículo de la lista ya no está en el catálogo: quítalo')
  const corta = lineas
    .map(linea => ({ ...linea, articulo: articuloDe(linea)! }))
    .find(({ cantidad, articulo }) => cantidad > articulo.stock)
  if (corta && !permitirNegativo)
    return falta(
      'lineas',
      `No hay stock suficiente de ${corta.articulo.nombre}. Activa "Permitir dejar stock negativo" si de verdad salió.`,
    )
}

/** Goods on their way back to the supplier. */
export class ControladorNuevaDevolucion {
  readonly f = new Formulario<DatosDevolucion, Devolucion>(
    {
      proveedor: '',
      motivo: '',
      referencia: '',
      descontarDeuda: false,
      permitirNegativo: buscar('PreferenciasApp').permitirStockNegativo,
      lineas: [],
    },
    {
      revisar,
      guardar: (datos, idUuid) => this.guardar(datos, idUuid),
      yaGuardado: uuid => obtenerDevoluciones().tiene(uuid),
      alFallar: 'No se pudo guardar la devolución. Tus datos siguen en el formulario.',
    },
  )

  constructor() {
    makeAutoObservable(this, { f: false }, { autoBind: true })
  }

  /** What the supplier gives back for a piece: as much as he charged. */
  costo(linea: Renglon): number {
    const articulo = articuloDe(linea)
    return articulo ? obtenerIngresos().cobrado(articulo, this.f.datos.proveedor) : 0
  }

  private async guardar(datos: DatosDevolucion, idUuid: string): Promise<Devolucion | undefined> {
    await Promise.all([buscar('ListaArticulos').carga, buscar('ListaProveedores').carga])
    const falla = revisar(datos)
    if (falla) {
      this.f.marcar(falla)
      return undefined
    }
    const { proveedor, motivo, referencia, descontarDeuda, lineas } = datos
    return obtenerDevoluciones().registrar({
      idUuid,
      proveedor: buscar('ListaProveedores').porUuid(proveedor)!,
      motivo: motivo.trim(),
      referencia: referencia.trim(),
      descontarDeuda,
      lineas: lineas.map(linea => ({ ...linea, articulo: articuloDe(linea)! })),
    })
  }

  agregar({ idUuid }: Articulo) {
    const { lineas } = this.f.datos
    const suya = lineas.find(({ articulo }) => articulo === idUuid)
    if (suya) this.ponerCantidad(suya, suya.cantidad + 1)
    else this.f.cambiar('lineas', [...lineas, { articulo: idUuid, cantidad: 1, series: [] }])
  }

  async buscarArticulo() {
    const articulo = await elegirArticulo('Artículo a devolver')
    if (articulo) this.agregar(articulo)
  }

  async escanear(codigo: string) {
    const articulo = await elegirEscaneado('Artículo a devolver', codigo)
    if (articulo) this.agregar(articulo)
  }

  /** With none left the line goes. */
  ponerCantidad({ articulo }: Renglon, cantidad: number) {
    this.f.cambiar(
      'lineas',
      this.f.datos.lineas
        .map(linea => (linea.articulo === articulo ? { ...linea, cantidad: redondear3(cantidad) } : linea))
        .filter(linea => linea.cantidad > 0),
    )
  }

  async capturarSeries(renglon: Renglon) {
    const texto = await ingresarTexto({
      titulo: `Series de ${articuloDe(renglon)?.nombre ?? ''}`,
      pista: 'Una serie por renglón (o separadas por coma)',
      inicial: renglon.series.join('\n'),
      lineas: 8,
      guardar: 'Listo',
    })
    if (texto === undefined) return
    this.f.cambiar(
      'lineas',
      this.f.datos.lineas.map(linea =>
        linea.articulo === renglon.articulo ? { ...linea, series: leerSeriesCapturadas(texto) } : linea,
      ),
    )
  }
}
