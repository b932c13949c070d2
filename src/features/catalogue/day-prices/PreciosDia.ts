import { makeAutoObservable } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { estadoPrecio, margenPrecio, perdidaPrecio, precioSugerido } from '#business/price/precioDia'
import { pedirPermiso } from '#features/access/pedirPermiso'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { buscar } from '#registry'
import { fallaDeNumero } from '#ui/fields/textoCampo'
import { type Falla, Formulario } from '#ui/forms/Formulario'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { formatearDinero, leerDinero } from '#ui/text/formato'
import { leerCosto, leerPrecio } from '../editor/cambiosArticulo'
import { confirmarSinPrecio } from '../editor/confirmarSinPrecio'
import { textoCosto, textoPrecio } from '../editor/DatosArticulo'
import { type CambiosArticulo, obtenerServicioArticulos } from '../ServicioArticulos'

export type ColumnaPrecio = 'costo' | 'precio'
type Escrito = Readonly<Partial<Record<ColumnaPrecio, string>>>

interface Hoja {
  /** What was typed over, by product. */
  escritos: Readonly<Record<string, Escrito>>
}

interface Celda {
  uuid: string
  columna: ColumnaPrecio
}

const COLUMNAS = ['costo', 'precio'] as const
/** So many are named one by one to whoever has to agree. */
const MUCHOS = 6

const enLista = (articulo: Articulo, columna: ColumnaPrecio): string =>
  columna === 'costo'
    ? textoCosto(articulo.precioCompra, true, articulo)
    : textoPrecio(articulo.precioVenta, true, articulo)

/** Today's costs and prices as one sheet: typed down its columns, and saved all at once. Both are with VAT. */
export class PreciosDia {
  readonly f = new Formulario<Hoja, number>(
    { escritos: {} },
    {
      revisar: () => this.revisar(),
      guardar: () => this.guardar(),
      puedeEditar: puedeEditarArticulos,
      alFallar: 'No se guardaron los precios. Lo que escribiste sigue aquí.',
    },
  )
  readonly lista = new ListaFiltrada<Articulo>({
    fuente: () => buscar('ListaArticulos'),
    entra: ({ esServicio }) => !esServicio,
    texto: ({ nombre, sku, plu }) => [nombre, sku, plu && `PLU ${plu}`],
    filtros: [
      { clave: 'bascula', etiqueta: 'Báscula', pasa: ({ usaBascula }) => usaBascula },
      { clave: 'perecedero', etiqueta: 'Perecedero', pasa: ({ perecedero }) => perecedero },
    ],
    ordenes: { nombre: { etiqueta: 'Nombre', por: ({ nombre }) => nombre } },
  })
  /** Where the cursor is to go as soon as that row is there. */
  destino: Celda | undefined
  /** The row that can't be saved. */
  defecto = ''

  constructor() {
    makeAutoObservable(this, { f: false, lista: false }, { autoBind: true })
  }

  texto(articulo: Articulo, columna: ColumnaPrecio): string {
    return this.f.datos.escritos[articulo.idUuid]?.[columna] ?? enLista(articulo, columna)
  }

  escribir({ idUuid }: Articulo, columna: ColumnaPrecio, texto: string) {
    const { escritos } = this.f.datos
    this.f.cambiar('escritos', { ...escritos, [idUuid]: { ...escritos[idUuid], [columna]: texto } })
  }

  /** What was emptied, or typed as it had been, is as it was. */
  asentar(articulo: Articulo, columna: ColumnaPrecio) {
    const { [articulo.idUuid]: suyos, ...resto } = this.f.datos.escritos
    const texto = suyos?.[columna]
    if (texto === undefined) return
    const cambia = texto.trim() !== '' && leerDinero(texto) !== leerDinero(enLista(articulo, columna))
    if (cambia) return
    const { [columna]: _, ...otra } = suyos!
    this.f.cambiar('escritos', Object.keys(otra).length ? { ...resto, [articulo.idUuid]: otra } : resto)
  }

  estaTocado({ idUuid }: Articulo): boolean {
    return idUuid in this.f.datos.escritos
  }

  /** How it stands with what is typed. */
  cuentaDe(articulo: Articulo) {
    const costo = leerDinero(this.texto(articulo, 'costo')) ?? 0
    const precio = leerDinero(this.texto(articulo, 'precio')) ?? 0
    const { margenObjetivo } = articulo
    return {
      estado: estadoPrecio(margenObjetivo, costo, precio),
      margen: costo > 0 ? margenPrecio(costo, precio) : undefined,
      sugerido: precioSugerido(costo, margenObjetivo),
      perdida: precio > 0 ? perdidaPrecio(costo, precio) : 0,
    }
  }

  /** Enter: the same figure of the next one. After the last the cursor stays. */
  bajar(articulo: Articulo, columna: ColumnaPrecio) {
    const { visibles } = this.lista
    this.ir(visibles[visibles.findIndex(({ idUuid }) => idUuid === articulo.idUuid) + 1], columna)
  }

  ir(articulo: Articulo | undefined, columna: ColumnaPrecio = 'precio') {
    if (articulo) this.destino = { uuid: articulo.idUuid, columna }
  }

  alLlegar() {
    this.destino = undefined
  }

  /** Puts what would leave each its margin into the column, to be looked over and saved. Answers how many changed. */
  sugerir(): number {
    const escritos = { ...this.f.datos.escritos }
    let cuantos = 0
    for (const articulo of this.lista.visibles) {
      const { sugerido } = this.cuentaDe(articulo)
      if (!sugerido || sugerido === leerDinero(this.texto(articulo, 'precio'))) continue
      escritos[articulo.idUuid] = { ...escritos[articulo.idUuid], precio: sugerido.toFixed(2) }
      cuantos++
    }
    if (cuantos) this.f.cambiar('escritos', escritos)
    return cuantos
  }

  get cuantos(): number {
    return Object.keys(this.f.datos.escritos).length
  }

  /** Products that are gone meanwhile have no price to be saved. */
  private get tocados(): { articulo: Articulo; escrito: Escrito }[] {
    return Object.entries(this.f.datos.escritos).flatMap(([uuid, escrito]) => {
      const articulo = buscar('ListaArticulos').porUuid(uuid)
      return articulo ? { articulo, escrito } : []
    })
  }

  private revisar(): Falla<Hoja> | undefined {
    for (const { articulo, escrito } of this.tocados) {
      const falla = fallaDeNumero(escrito.costo ?? '') ?? fallaDeNumero(escrito.precio ?? '')
      if (!falla) continue
      this.defecto = articulo.idUuid
      return { campo: 'escritos', titulo: articulo.nombre, mensaje: falla }
    }
    this.defecto = ''
    return undefined
  }

  private asentarTodos() {
    for (const { articulo } of this.tocados) for (const columna of COLUMNAS) this.asentar(articulo, columna)
  }

  /** They are in the catalogue now; what was typed meanwhile is still to be saved. */
  alGuardar() {
    const { escritos } = this.f.datos
    this.f.reiniciar({ escritos: {} })
    this.f.cambiar('escritos', escritos)
    this.asentarTodos()
  }

  private async guardar(): Promise<number | undefined> {
    this.asentarTodos()
    const pedidos = this.tocados.map(({ articulo, escrito: { costo = '', precio = '' } }) => {
      const { tasaIva } = articulo
      const cambios: CambiosArticulo = {
        precioCompra: leerCosto(costo, { costoConIva: true, tasaIva }),
        precioVenta: leerPrecio(precio, { conIva: true, tasaIva }),
      }
      return { visto: articulo, cambios }
    })
    const costos = pedidos.filter(({ cambios }) => cambios.precioCompra !== undefined)
    if (costos.length > 0) {
      const lineas = costos.slice(0, MUCHOS).map(({ visto }) => {
        const [antes, ahora] = [enLista(visto, 'costo'), this.texto(visto, 'costo')].map(leerDinero)
        return `${visto.nombre}: costo de ${formatearDinero(antes ?? 0)} a ${formatearDinero(ahora ?? 0)}`
      })
      if (costos.length > MUCHOS) lineas.push(`… y ${costos.length - MUCHOS} más`)
      if (!(await pedirPermiso('acc.inventario.cambio_costo', { lineas }))) return undefined
    }
    const gratis = pedidos.filter(({ cambios }) => cambios.precioVenta === 0).map(({ visto }) => visto.nombre)
    if (gratis.length > 0 && !(await confirmarSinPrecio(gratis.join(', '), { precioVenta: 0 })))
      return undefined
    await obtenerServicioArticulos().actualizarArticulos(pedidos)
    return pedidos.length
  }
}
