/*
 * Puts a few records into each small module, mostly one for each state a record can be shown in,
 * so that lists and filters have something to tell apart. Articles, customers and suppliers are
 * not made here but looked up in the registry, so those lists must be registered, loaded and long
 * enough beforehand. The steps run one after another, and the answer of the last one is passed on
 * to the caller.
 */
import { EN_EFECTIVO } from '#business/document/FormaPagoElegida'
import { obtenerConsignaciones } from '#business/goods/ListaConsignaciones'
import { nuevoUuid } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import { obtenerEncargos } from '#features/modules/counter-orders/ListaEncargos'
import { obtenerEntregas } from '#features/modules/deliveries/ListaEntregas'
import { registrarCambio } from '#features/modules/exchanges/registrarCambio'
import { obtenerApartados } from '#features/modules/layaway/ListaApartados'
import { buscar } from '#registry'
import { surtirFlota } from './surtirFlota'
import { surtirOficios } from './surtirOficios'
import { surtirPatio } from './surtirPatio'

const DIA = 24 * 3_600_000

async function surtirApartados() {
  const lista = obtenerApartados()
  // The blank fields of a line; a line that names an article overrides them.
  const sinArticulo = { articulo: '', variante: '', cantidad: 0, precio: 0 }
  const clientes = buscar('ListaClientes').todos
  // The position picks the article, the customer and the price, so at least four of each list are
  // needed. Totals run 250, 500, 750 and 1000, with a quarter paid in advance.
  for (const [i, estado] of (['abierto', 'abierto', 'entregado', 'cancelado'] as const).entries()) {
    const [articulo, cliente] = [buscar('ListaArticulos').todos[i]!, clientes[i]!]
    const total = 250 * (i + 1)
    // The first line carries the money under the customer's name, and the second names the article
    // with its price but a total of 0. So the lines of the third layaway add up to 750, not 1500.
    const lineas = [
      { ...sinArticulo, nombre: cliente.nombreCliente, total },
      {
        ...sinArticulo,
        nombre: articulo.nombre,
        articulo: articulo.idUuid,
        cantidad: 1,
        precio: total,
        total: 0,
      },
    ]
    await lista.guardar(lista.nuevo({ estado, cliente: cliente.idUuid, total, anticipo: total / 4, lineas }))
  }
}

async function surtirEncargos() {
  const lista = obtenerEncargos()
  const cliente = buscar('ListaClientes').todos[2]!
  const comun = { cliente: cliente.idUuid, nombreCliente: cliente.nombreCliente, fecha: new Date() }
  // Half is paid in advance, so the pump at 1200 has 600 down, and each order is promised for nine
  // days from now.
  for (const [estado, pieza, precio] of [
    ['solicitado', 'BOMBA DE AGUA', 1200],
    ['pedido_proveedor', 'ALTERNADOR 90A', 2450],
    ['recibido', 'FARO IZQUIERDO', 890],
    ['entregado', 'TENSOR DE BANDA', 640],
  ] as const)
    await lista.guardar(
      lista.nuevo({
        ...comun,
        estado,
        pieza,
        precio,
        cantidad: 1,
        anticipo: precio / 2,
        vehiculo: 'Nissan Versa 2020',
        mayorista: 'Refaccionaria del Norte',
        promesa: new Date(Date.now() + 9 * DIA),
      }),
    )
}

async function surtirReparto() {
  const lista = obtenerEntregas()
  const comun = { fecha: new Date(), direccion: 'Av. Hidalgo 120, bahía 2', porCobrar: 1250 }
  // Nobody is named as courier while the order is still being prepared.
  for (const [estado, taller, repartidor] of [
    ['preparando', 'Taller Ruiz', ''],
    ['en_ruta', 'Frenos y Clutch Ortega', 'Chuy'],
    ['entregado', 'Eléctrico Lomas', 'Chuy'],
  ] as const)
    await lista.guardar(lista.nuevo({ ...comun, estado, taller, repartidor, pideCasco: true }))
}

async function surtirConsignaciones() {
  const lista = obtenerConsignaciones()
  const proveedor = buscar('ListaProveedores').todos[0]!
  const comun = {
    proveedor: proveedor.idUuid,
    nombreProveedor: proveedor.nombre,
    comision: 15,
    fecha: new Date(),
  }
  // This consignment stays open; the next one is settled and therefore carries its lots.
  await lista.guardar(lista.nuevo({ ...comun, folio: 'MANGO-12' }))
  // The commission follows from the 15 percent above: 812 sold gives 121.8. Change one and the
  // other has to follow.
  const lotes = [
    { lote: nuevoUuid(), cantidad: 7, vendido: 812, comision: 121.8, perdidas: 0, porPerdidas: 0 },
  ]
  await lista.guardar(
    lista.nuevo({ ...comun, folio: 'MANGO-11', estado: 'liquidada', liquidada: new Date(), lotes }),
  )
}

async function surtirCambios() {
  // At their own prices, or the reports would tell of a shop that nobody has.
  const refacciones = buscar('ListaArticulos')
    .todos.filter(({ sku }) => sku.startsWith('REF-'))
    .sort((uno, otro) => uno.precioVenta - otro.precioVenta)
  // Cheapest, second cheapest and dearest. The sort works on the array that filter made, so the
  // shared list keeps its order. At least two parts are needed, and three for the exchange to be
  // between different ones.
  const [barata, mediana, cara] = [refacciones[0]!, refacciones[1]!, refacciones.at(-1)!]
  // The price includes 16 percent tax and `sinIva` does not: a part at 100 goes in as 116 and 100.
  const linea = ({ idUuid, nombre, precioVenta, precioCompra }: typeof barata) => ({
    de: '0',
    articulo: idUuid,
    variante: '',
    nombre,
    cantidad: 1,
    precio: redondear2(precioVenta * 1.16),
    sinIva: precioVenta,
    costo: precioCompra,
    lotes: [],
    vendedor: '',
    promocion: '',
    rebajado: 0,
  })
  // What comes back also says which goods return and how many; what goes out is a plain line.
  const pieza = (articulo: typeof barata) => ({
    ...linea(articulo),
    mercancia: [{ articulo: articulo.idUuid, cantidad: 1 }],
  })
  const comun = {
    cliente: '',
    nombreCliente: 'Taller Ruiz',
    forma: 'efectivo' as const,
    motivo: 'No le quedó',
    vehiculo: 'Nissan Versa 2020 1.6L',
    autorizo: '',
  }
  // A sound part comes back and a dearer one goes out, so there is a difference to pay and a way
  // of paying is given.
  await registrarCambio({
    ...comun,
    idUuid: nuevoUuid(),
    danada: false,
    pago: EN_EFECTIVO,
    entra: pieza(mediana),
    sale: linea(cara),
  })
  // A damaged part comes back and nothing goes out. The empty vehicle stands after the spread, so
  // it replaces the shared one.
  await registrarCambio({
    ...comun,
    idUuid: nuevoUuid(),
    danada: true,
    vehiculo: '',
    entra: pieza(barata),
  })
}

/** Records of the small modules; the answer is the one that a page shows. */
export async function surtirModulos(): Promise<Record<string, string>> {
  await surtirApartados()
  await surtirCambios()
  await surtirEncargos()
  await surtirReparto()
  await surtirConsignaciones()
  await surtirPatio()
  await surtirFlota()
  return surtirOficios()
}
