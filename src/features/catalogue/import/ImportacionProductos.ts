import { makeAutoObservable } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { precioConIva } from '#business/price/precioConIva'
import { mismoMonto } from '#data/database/valores'
import { compararImportado, DiarioImportacion } from '#data/records/DiarioImportacion'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { reemplazarRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import type { Importacion } from '#ui/files/importacion'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { obtenerListaKits } from '../ListaKits'
import { type ArticuloImportado, type CambiosArticulo, obtenerServicioArticulos } from '../ServicioArticulos'
import { normalizar } from '../taxonomy/ArbolTaxonomia'
import { numeroDeNodo, obtenerListaTaxonomia } from '../taxonomy/ListaTaxonomia'
import { articulosEn, obtenerServicioTaxonomia } from '../taxonomy/ServicioTaxonomia'
import { type FilaProducto, HOJAS_PLANTILLA, leerFilasProductos } from './leerProductos'

type Diario = CambiosArticulo & { readonly stock?: number }
const diario = new DiarioImportacion<Diario>('productos')

/** Products out of a spreadsheet; those that are there already are known by their codes. */
export class ImportacionProductos implements Importacion<FilaProducto> {
  readonly titulo = 'Importar productos'
  readonly ayuda =
    'Descarga la plantilla, llénala con tus productos y súbela. También sirve un CSV de Eleventa o SICAR. Primero ves una vista previa; nada se guarda hasta que importes.'
  readonly plantilla = { nombreArchivo: 'plantilla_productos_tiendora', hojas: HOJAS_PLANTILLA }
  readonly leer = leerFilasProductos

  constructor() {
    makeAutoObservable(
      this,
      { titulo: false, ayuda: false, plantilla: false, leer: false },
      { autoBind: true },
    )
    void diario.revisar()
    // A file must not bring their codes.
    void obtenerListaKits().carga
  }

  get hayUltima(): boolean {
    return diario.hayUltima
  }

  /** Finds the product that a row means. */
  private get hallar() {
    return buscadorDeFilas()
  }

  describir({ datos, existencia, departamento }: FilaProducto) {
    const { nombre, codigoBarras, sku, precioVenta, precioCompra } = datos
    // An old list would take the stock back to what it was then.
    const hay = existencia === undefined ? undefined : this.hallar(datos)?.stock
    const cambia = hay !== undefined && hay !== existencia && `${formatearCantidad(hay)} → `
    const detalle = [
      codigoBarras,
      sku && `SKU ${sku}`,
      departamento,
      precioVenta != null && `${formatearDinero(precioConIva(precioVenta))} c/IVA`,
      precioCompra != null && `costo ${formatearDinero(precioCompra)} sin IVA`,
      existencia !== undefined && `stock ${cambia || ''}${formatearCantidad(existencia)}`,
    ]
    return { titulo: nombre, detalle: detalle.filter(Boolean).join(' · ') }
  }

  async importar(filas: readonly FilaProducto[], avanzar: (hechas: number) => void) {
    const lista = buscar('ListaArticulos')
    const proveedores = buscar('ListaProveedores')
    await Promise.all([lista.carga, obtenerListaTaxonomia().carga, proveedores.carga])
    const { departamentos, nuevos } = await departamentosDe(filas)
    const porNombre = new Map(proveedores.activos.map(p => [normalizar(p.nombre), p.idProveedor]))
    let cambios = reconocer(filas).map(({ visto, fila }): ArticuloImportado => {
      const { datos, existencia, departamento, proveedor } = fila
      const idProveedor = proveedor && porNombre.get(normalizar(proveedor))
      return {
        visto,
        datos: {
          ...datos,
          ...(visto && preciosIguales(visto, datos)),
          ...(departamento && departamentos.get(normalizar(departamento))),
          ...(idProveedor && { idProveedorPreferido: idProveedor }),
        },
        deltaStock: existencia === undefined ? 0 : existencia - (visto?.stock ?? 0),
      }
    })
    const conCosto = cambios.filter(cambiaCosto).length
    const lineas = [`Importar ${conCosto} cambios de costo`]
    if (conCosto && !(await pedirPermiso('acc.inventario.cambio_costo', { lineas }))) {
      cambios = cambios.map(cambio =>
        cambiaCosto(cambio) ? { ...cambio, datos: { ...cambio.datos, precioCompra: undefined } } : cambio,
      )
      mostrarAviso('Costos', 'Sin autorización del dueño los costos se quedan como estaban.')
    }
    await obtenerServicioArticulos().importarArticulos(cambios, (tx, escritos) => {
      const importado = compararImportado<Articulo, Diario>(
        cambios.map(({ visto, datos }) => ({ visto, datos: { ...datos, stock: 0 } })),
        escritos.map((articulo, i) => ({
          ...articulo,
          stock: articulo.stock + (cambios[i]!.deltaStock ?? 0),
        })),
      )
      diario.guardar(tx, { ...importado, creados: [...importado.creados, ...nuevos] })
    })
    avanzar(filas.length)
    await diario.revisar()
    const creados = cambios.filter(({ visto }) => !visto).length
    return { creados, actualizados: cambios.length - creados, fallidos: 0 }
  }

  /** What was sold or changed by hand since stays as it is. */
  async deshacerUltima(): Promise<number> {
    const { creados, cambiados } = await diario.leer()
    const lista = buscar('ListaArticulos')
    const servicio = obtenerServicioArticulos()
    const nuevos = creados.flatMap(uuid => lista.porUuid(uuid) ?? [])
    if (nuevos.length) await servicio.ocultarArticulos(nuevos)
    const cambios = cambiados.flatMap(({ id, antes, despues }): ArticuloImportado[] => {
      const visto = lista.porUuid(id)
      if (!visto) return []
      const intactos = Object.entries(antes).filter(
        ([campo]) => (visto[campo as keyof Articulo] ?? null) === despues[campo as keyof Diario],
      )
      const { stock, ...datos } = Object.fromEntries(intactos) as Diario
      const deltaStock = (antes.stock ?? 0) - (despues.stock ?? 0)
      return [{ visto, datos: { ...datos, nombre: datos.nombre ?? visto.nombre }, deltaStock }]
    })
    if (cambios.length) await servicio.importarArticulos(cambios, tx => diario.olvidar(tx))
    else await guardarEnEquipo(tx => diario.olvidar(tx))
    // Departments that came with the file go with it, unless they are in use by now.
    const { arbol } = obtenerListaTaxonomia()
    for (const nodo of creados.flatMap(uuid => arbol.nodo(uuid) ?? []))
      if (!articulosEn(nodo).length && !arbol.bajo(nodo).length)
        await obtenerServicioTaxonomia().eliminar(nodo)
    await diario.revisar()
    return nuevos.length + cambiados.length
  }

  alTerminar() {
    void reemplazarRuta('/listar-articulos')
  }
}

/** A price that a customer pays already stays as it is kept: typed without VAT it isn't in whole cents with it. */
const preciosIguales = (visto: Articulo, datos: CambiosArticulo) =>
  Object.fromEntries(
    (['precioVenta', 'precioMayoreo'] as const)
      .filter(precio => precioConIva(visto[precio] ?? 0) === precioConIva(datos[precio] ?? 0))
      .map(precio => [precio, undefined]),
  )

const cambiaCosto = ({ visto, datos: { precioCompra } }: ArticuloImportado) =>
  visto !== undefined && precioCompra != null && !mismoMonto(precioCompra, visto.precioCompra)

/** The product with a row's barcode or SKU, in whichever field it has it; without any code the one of that name. */
function buscadorDeFilas() {
  const lista = buscar('ListaArticulos')
  // Of two with the same name it is the one that has no code either.
  const conCodigo = (a: Articulo) => Boolean(a.codigoBarras || a.sku)
  const porTitulo = new Map(
    [...lista.todos.filter(conCodigo), ...lista.todos.filter(a => !conCodigo(a))].map(articulo => [
      normalizar(articulo.nombre),
      articulo,
    ]),
  )
  return ({ codigoBarras, sku, nombre }: FilaProducto['datos']) =>
    codigoBarras || sku
      ? [codigoBarras, sku].flatMap(codigo => (codigo && lista.porCodigo(codigo)) || [])[0]
      : porTitulo.get(normalizar(nombre))
}

/** Rows that mean the same product are one change of it, or its stock would be counted for each. */
function reconocer(filas: readonly FilaProducto[]) {
  const hallar = buscadorDeFilas()
  const halladas = new Map<unknown, { visto?: Articulo; fila: FilaProducto }>()
  for (const fila of filas) {
    const visto = hallar(fila.datos)
    const antes = visto && halladas.get(visto.idUuid)?.fila
    const junta = { ...antes, ...fila, datos: { ...antes?.datos, ...fila.datos } }
    halladas.set(visto?.idUuid ?? fila, { visto, fila: junta })
  }
  return [...halladas.values()]
}

/** The departments that the rows name, those made that weren't there. */
async function departamentosDe(filas: readonly FilaProducto[]) {
  const nombres = new Map<string, string>()
  for (const { departamento } of filas)
    if (departamento && !nombres.has(normalizar(departamento)))
      nombres.set(normalizar(departamento), departamento)
  const departamentos = new Map<string, Pick<CambiosArticulo, 'idDepartamento' | 'nombreDepartamento'>>()
  const nuevos: string[] = []
  for (const [clave, nombre] of nombres) {
    let nodo = obtenerListaTaxonomia().departamentoLlamado(nombre)
    if (!nodo) {
      nodo = await obtenerServicioTaxonomia().crear('departamento', { nombre })
      nuevos.push(nodo.idUuid)
    }
    departamentos.set(clave, { idDepartamento: numeroDeNodo(nodo), nombreDepartamento: nodo.nombre })
  }
  return { departamentos, nuevos }
}
