import { obtenerCampanas } from '#business/price/ListaCampanas'
import { nuevoUuid } from '#data/database/ids'
import { obtenerApartados } from '#features/modules/layaway/ListaApartados'
import { buscar } from '#registry'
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

/** Records of the small modules; the answer is the one that a page shows. */
export async function surtirModulos(): Promise<Record<string, string>> {
  const campanas = obtenerCampanas()
  const reglas = buscar('ListaArticulos')
    .todos.slice(0, 3)
    .map(({ idUuid }, i) => ({
      id: nuevoUuid(),
      idProducto: idUuid,
      modo: i ? ('porcentaje' as const) : ('precioFijo' as const),
      valor: i ? 15 : 99,
    }))
  // It began yesterday and changes no price of the other tests: it is over.
  const hasta = new Date(Date.now() - DIA)
  const campana = await campanas.guardar(
    campanas.nuevo({ titulo: 'Regreso a clases', reglas, desde: new Date(+hasta - 7 * DIA), hasta }),
  )
  await surtirApartados()
  await surtirPatio()
  return { '/promociones/detalle': campana.idUuid }
}
