import { nuevoUuid } from '#data/database/ids'
import { obtenerConsignaciones } from '#features/modules/consignment/ListaConsignaciones'
import { obtenerEncargos } from '#features/modules/counter-orders/ListaEncargos'
import { obtenerEntregas } from '#features/modules/deliveries/ListaEntregas'
import { obtenerCambios, obtenerIncompatibilidades } from '#features/modules/exchanges/ListaCambios'
import { obtenerApartados } from '#features/modules/layaway/ListaApartados'
import { buscar } from '#registry'
import { surtirFlota } from './surtirFlota'
import { surtirOficios } from './surtirOficios'
import { surtirPatio } from './surtirPatio'

const DIA = 24 * 3_600_000

async function surtirApartados() {
  const lista = obtenerApartados()
  const sinArticulo = { articulo: '', variante: '', cantidad: 0, precio: 0 }
  const clientes = buscar('ListaClientes').todos
  for (const [i, estado] of (['abierto', 'abierto', 'entregado', 'cancelado'] as const).entries()) {
    const [articulo, cliente] = [buscar('ListaArticulos').todos[i]!, clientes[i]!]
    const total = 250 * (i + 1)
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
  for (const [estado, pieza, precio] of [
    ['solicitado', 'BOMBA DE AGUA', 1200],
    ['pedido_proveedor', 'ALTERNADOR 90A', 2450],
    ['recibido', 'FARO IZQUIERDO', 890],
    ['entregado', 'TENSOR DE BANDA', 640],
  ] as const)
    await lista.guardar(
      lista.nuevo({
        ...{ ...comun, estado, pieza, precio, cantidad: 1, anticipo: precio / 2 },
        ...{
          vehiculo: 'Nissan Versa 2020',
          mayorista: 'Refaccionaria del Norte',
          promesa: new Date(Date.now() + 9 * DIA),
        },
      }),
    )
}

async function surtirReparto() {
  const lista = obtenerEntregas()
  const comun = { fecha: new Date(), direccion: 'Av. Hidalgo 120, bahía 2', porCobrar: 1250 }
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
  await lista.guardar(lista.nuevo({ ...comun, folio: 'MANGO-12' }))
  const lotes = [{ lote: nuevoUuid(), cantidad: 7, vendido: 812, comision: 121.8 }]
  await lista.guardar(
    lista.nuevo({ ...comun, folio: 'MANGO-11', estado: 'liquidada', liquidada: new Date(), lotes }),
  )
}

async function surtirCambios() {
  const [uno, otro] = buscar('ListaArticulos').todos
  const linea = ({ idUuid, nombre }: typeof uno & {}, precio: number) => ({
    ...{
      de: '0',
      articulo: idUuid,
      variante: '',
      nombre,
      cantidad: 1,
      precio,
      sinIva: precio / 1.16,
      costo: 0,
      lotes: [],
    },
  })
  const [cambios, alertas] = [obtenerCambios(), obtenerIncompatibilidades()]
  const fecha = new Date()
  const comun = { fecha, folioVenta: '1227-1805', nombreCliente: 'Taller Ruiz', motivo: 'No le quedó' }
  await cambios.guardar(
    cambios.nuevo({ ...comun, folio: 'CAM-1', entro: [linea(uno!, 450)], salio: [linea(otro!, 500)] }),
  )
  await cambios.guardar(cambios.nuevo({ ...comun, folio: 'CAM-2', entro: [linea(otro!, 120)], danada: true }))
  await alertas.guardar(
    alertas.nuevo({
      ...comun,
      articulo: uno!.idUuid,
      nombre: uno!.nombre,
      vehiculo: 'Nissan Versa 2020 1.6L',
    }),
  )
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
