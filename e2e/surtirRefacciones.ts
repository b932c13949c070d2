/*
 * Builds a small auto-parts shop in a folder, for a program that is started on it later. It opens
 * a test database, switches on the modules, saves the vehicles and then takes each part through
 * article, stock, parts data and fitting vehicles. The order matters: a fitting needs the ids of
 * both its article and its vehicle. At the end the registry is emptied and the platform closed, so
 * nothing of this run stays open in the process.
 */
import { articuloACacheJson, leerArticuloJson } from '#business/article/Articulo'
import type { DatosFicha } from '#business/article/FichaRefaccion'
import { nuevoUuid } from '#data/database/ids'
import { asentar } from '#data/ledger/asentar'
import { guardarEnEquipo, registrarOperacion } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { idDeAplicacion, obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { vaciarRegistro } from '#registry'

interface Pieza extends Partial<DatosFicha> {
  nombre: string
  sku: string
  /** As the customer pays it. */
  precio: number
  /**
   * Goes to the ledger as a movement, not into the article itself.
   */
  stock: number
  ubicacion?: string
  /** Model of the vehicle → notes. */
  sirve?: Record<string, string>
}

const VEHICULOS = [
  ['NISSAN', 'TSURU', 1992, 2017, '1.6L GA16'],
  ['NISSAN', 'VERSA', 2012, 2019, '1.6L HR16DE'],
  ['VOLKSWAGEN', 'JETTA A4', 1999, 2015, '2.0L'],
] as const

const PIEZAS: Pieza[] = [
  {
    nombre: 'BALATA DELANTERA TSURU',
    sku: 'BAL-01',
    precio: 350,
    stock: 0,
    ubicacion: 'P3-A12-G7',
    numero_parte: 'GP1593',
    marca_pieza: 'BREMBO',
    origen_calidad: 'aftermarket',
    oem_principal: 'D1060-50Y90',
    sirve: { TSURU: '', VERSA: 'SIN ABS' },
  },
  {
    nombre: 'BALATA DELANTERA ECONOMICA',
    sku: 'BAL-02',
    precio: 190,
    stock: 8,
    ubicacion: 'P3-A12-G8',
    numero_parte: 'EC-77',
    marca_pieza: 'FRITEC',
    origen_calidad: 'economica',
    oem_principal: 'D1060-50Y90',
    sirve: { TSURU: '' },
  },
  {
    nombre: 'BALATA DELANTERA ORIGINAL',
    sku: 'BAL-03',
    precio: 780,
    stock: 2,
    numero_parte: 'D1060-50Y90',
    marca_pieza: 'NISSAN',
    origen_calidad: 'original_oem',
    sirve: { TSURU: '' },
  },
  {
    nombre: 'ALTERNADOR TSURU',
    sku: 'ALT-01',
    precio: 2400,
    stock: 3,
    numero_parte: 'LR170',
    marca_pieza: 'HITACHI',
    requiere_casco: true,
    importe_casco: 300 / 1.16,
    tipo_garantia: 'sin_garantia_electrica',
    sirve: { TSURU: '' },
  },
  {
    nombre: 'ACEITE 20W50',
    sku: 'ACE-01',
    precio: 120,
    stock: 40,
    es_universal: true,
    marca_pieza: 'QUAKER',
  },
  {
    nombre: 'FILTRO DE ACEITE JETTA',
    sku: 'FIL-01',
    precio: 95,
    stock: 12,
    numero_parte: 'PH-2870',
    sirve: { 'JETTA A4': '' },
  },
]

/** A small auto-parts counter in that folder. */
export async function surtirRefacciones(carpeta: string) {
  const { plataforma } = await abrirBaseDePrueba({ carpeta })
  const modulos = ['compatibilidad', 'ubicacion_gavetas', 'cascos_cambio', 'niveles_precio_cliente']
  // Stored as one JSON object, with `true` under the name of each module.
  await plataforma.preferencias.guardar(
    'vavo.modulos',
    JSON.stringify(Object.fromEntries(modulos.map(m => [m, true]))),
  )
  const refacciones = obtenerRefacciones()
  // The lists of vehicles and fittings are taken from the loaded index, and the loop below
  // searches the vehicles by model.
  await refacciones.cargar()
  const { vehiculos, aplicaciones } = refacciones
  await vehiculos.guardarVarios(
    VEHICULOS.map(([marca, modelo, anioDesde, anioHasta, motor]) =>
      vehiculos.nuevo({ marca, modelo, anioDesde, anioHasta, motor }),
    ),
  )
  // The named fields belong to the article, the stock or the fittings; whatever is left over in
  // `ficha` is the data of the part. A new field of `Pieza` that isn't picked out here ends up
  // there, too.
  for (const { nombre, sku, precio, stock, ubicacion = '', sirve = {}, ...ficha } of PIEZAS) {
    const idUuid = nuevoUuid()
    // Prices are stored without the 16 percent of tax: 350 at the counter becomes about 301.72.
    // The id is set last, so it wins over one that the reader may have given.
    const articulo = { ...leerArticuloJson({ nombre, sku, precioVenta: precio / 1.16, ubicacion }), idUuid }
    // The article and its opening stock are written in the same transaction, under the same id.
    await guardarEnEquipo(tx => {
      tx.guardar('articulo_cache', {
        localId: idUuid,
        json: JSON.stringify(articuloACacheJson(articulo)),
        updatedAt: '',
      })
      asentar(tx, [{ id: nuevoUuid(), cuenta: 'articulo', de: idUuid, cantidad: stock }])
    })
    // The data of the part go as an operation of their own, after the article they change is
    // there.
    await registrarOperacion({
      tipo: 'articulo.actualizar',
      descripcion: nombre,
      ...refacciones.cambioFicha(articulo, ficha),
    })
    for (const [modelo, notas] of Object.entries(sirve)) {
      // The model must be written just as in `VEHICULOS`. If it isn't found, reading `idUuid` of
      // undefined throws and the filling stops.
      const datos = {
        idProducto: idUuid,
        idVehiculo: vehiculos.todos.find(v => v.modelo === modelo)!.idUuid,
        posicion: 'delantera',
        notas,
      }
      // The id is derived from the data of the fitting, not drawn at random as for the articles.
      await aplicaciones.guardar({ idUuid: idDeAplicacion(datos), ...datos })
    }
  }
  vaciarRegistro()
  await plataforma.cerrar()
}
