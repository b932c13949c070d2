import { expect, test } from 'vitest'
import { type Articulo, leerArticuloJson } from '#business/article/Articulo'
import { asignarNumero, nuevoUuid } from '#data/database/ids'
import { conFicha, conFila, filaDeFicha, leerFicha } from './fichaArticulo'
import { articuloAFila } from './filaArticulo'

const foto = (letra: string) => `https://x.mx/v1/medios/imagen/${letra.repeat(64)}`
const de = (tipo: string) => asignarNumero(tipo, nuevoUuid())

test('other stations learn all of a product but what each finds out for itself', () => {
  const completo: Articulo = {
    idArticulo: 12,
    idUuid: nuevoUuid(),
    soloEnEquipo: true,
    nombre: 'Azúcar',
    descripcion: 'Morena',
    notasInternas: 'n',
    urlWeb: 'https://x.mx',
    sku: 'AZ-1',
    skuProveedor: 'P',
    claveProveedor: 'K',
    codigoBarras: '7501',
    claveProdServ: '50161500',
    claveUnidad: 'KGM',
    objetoImp: '01',
    precioVenta: 20.512345,
    precioCompra: 15.1234,
    precioMayoreo: 18.123456,
    cantidadMinMayoreo: 10,
    stock: 7.5,
    stockMinimo: 3,
    unidadMedida: 'KG',
    permiteDecimales: true,
    separarGananciaInventario: true,
    esServicio: true,
    excluirMasVendidos: true,
    ubicacion: 'A-1',
    controlaSerie: true,
    idProveedorPreferido: de('proveedor'),
    idDepartamento: de('taxonomia'),
    nombreDepartamento: 'Abarrotes',
    idCategoriaArticulo: de('taxonomia'),
    nombreCategoriaArticulo: 'Básicos',
    etiquetas: [{ idEtiqueta: 1, nombreEtiqueta: 'oferta', idGrupoEtiqueta: 2 }],
    idRecursoImagen: 1,
    imagenUrl: foto('a'),
    idRecursoImagen2: 2,
    imagenUrl2: foto('b'),
    idRecursoImagen3: 3,
    imagenUrl3: foto('c'),
    imagenesExtra: [{ url: foto('d') }],
    fechaCreacion: new Date(1.7e12),
    usaBascula: true,
    perecedero: true,
    vidaUtilDias: 30,
    plu: 44,
    kilosPorEmpaque: 50,
    precioEmpaque: 900,
    margenObjetivo: 25,
    calidad: 'A',
    tasaIva: '0',
    montosAjenos: { precioCompra: 12.3456 },
  }
  const { idUuid: id } = completo
  const { ficha } = leerFicha(filaDeFicha({ ...completo, montosAjenos: undefined })[0]!)!
  const llegado = conFicha(conFila({ ...articuloAFila(completo), id }), ficha)
  const campos = Object.keys(leerArticuloJson({})) as (keyof Articulo)[]
  const faltan = campos.filter(campo => JSON.stringify(llegado[campo]) !== JSON.stringify(completo[campo]))
  expect(faltan).toEqual([
    'idArticulo',
    'soloEnEquipo',
    'stock',
    'nombreDepartamento',
    'nombreCategoriaArticulo',
    'etiquetas',
    'idRecursoImagen',
    'idRecursoImagen2',
    'idRecursoImagen3',
    'fechaCreacion',
    'montosAjenos',
  ])
})
