import { leerVariante } from '#business/article/VarianteProducto'
import { abrirCaja } from '#features/pos/pruebas'
import { digitoControl } from '#nav/keyboard/codigoBarras'
import { obtenerListaVariantes } from '../ListaVariantes'
import { cargarCodigos } from './codigoEntero'

/** The label of a scale, from its first twelve digits. */
export const etiqueta = (doce: string) => doce + digitoControl(doce)

/** For tests: a shop whose products have every kind of code. */
export async function abrirTiendaDeCodigos() {
  const tienda = await abrirCaja({
    modulos: { variantes: true },
    articulos: [
      { nombre: 'Refresco', codigoBarras: '7501000111222', sku: 'R-1' },
      { nombre: 'Aceite', codigoBarras: '012345678905', sku: 'REF-00019' },
      { nombre: 'Balata', sku: 'BAL.77', claveProveedor: 'FX-912' },
      { nombre: 'Galleta', codigoBarras: '7502', skuProveedor: 'GAL3' },
      { nombre: 'Galleta fina', codigoBarras: '7502' },
      { nombre: 'Queso', plu: 1043, permiteDecimales: true },
      { nombre: 'Playera', sku: 'PLA-0' },
    ],
  })
  const lista = obtenerListaVariantes()
  const deLaPlayera = { ...lista.nuevo(), idProducto: tienda.articulo('Playera').idUuid }
  await lista.guardar({ ...leerVariante({}), ...deLaPlayera, talla: 'M', codigoBarras: '7503000000017' })
  await cargarCodigos()
  return tienda
}

/** Every way to enter a product, whichever page takes it: what it is then, and how much. */
export const FORMAS_DE_ENTRAR: [texto: string, articulo: string, cantidad: number][] = [
  ['7501000111222', 'Refresco', 1],
  // With the zero that some scanners send, and without the one that some files lose.
  ['0012345678905', 'Aceite', 1],
  ['12345678905'.padStart(12, '0'), 'Aceite', 1],
  ['Balatas finas|BAL-77', 'Balata', 1],
  ['BAL-77', 'Balata', 1],
  ['bal77', 'Balata', 1],
  ['fx912', 'Balata', 1],
  ['GAL3', 'Galleta', 1],
  ['1043', 'Queso', 1],
  [etiqueta('200104301250'), 'Queso', 1.25],
  ['7503000000017', 'Playera', 1],
  ['3*bal-77', 'Balata', 3],
  [`2*${etiqueta('200104301250')}`, 'Queso', 2.5],
]

/** A code that nobody has, though another one is nearly the same; half a code; and one that two products share. */
export const NINGUNO = ['7509999999999', 'REF-00099', '7501000111', '7502']
