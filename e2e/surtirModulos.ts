import { obtenerCampanas } from '#business/price/ListaCampanas'
import { nuevoUuid } from '#data/database/ids'
import { registrarCascoPendiente } from '#features/autoparts/cores/recibirCasco'
import { obtenerRotulos } from '#features/modules/cable-labels/ListaRotulos'
import { obtenerEncargos } from '#features/modules/counter-orders/ListaEncargos'
import { obtenerEntregas } from '#features/modules/deliveries/ListaEntregas'
import { obtenerCambios, obtenerIncompatibilidades } from '#features/modules/exchanges/ListaCambios'
import { obtenerApartados } from '#features/modules/layaway/ListaApartados'
import { obtenerLicencias } from '#features/modules/licences/ListaLicencias'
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
  await surtirCambios()
  await surtirEncargos()
  await surtirReparto()
  await surtirPatio()
  const licencias = obtenerLicencias()
  const licencia = await licencias.guardar(
    licencias.nuevo({
      tipo: 'WINDOWS_365',
      clave: 'M365-8841-NEGOCIO',
      compartida: true,
      maxAsientos: 5,
      usuarioCuenta: 'oficina@ejemplo.mx',
      cliente: 'Taller Ruiz',
      vencimiento: new Date(Date.now() + 12 * DIA),
      asientos: [{ persona: 'Rosa', equipo: 'PC-CAJA', usuario: 'rosa' }],
    }),
  )
  for (const [tipo, clave, dias] of [
    ['OFFICE', 'XKCD-2291-QWER-0007', 200],
    ['WINDOWS', 'NJ29-FF81-KKLM-3310', -3],
  ] as const)
    await licencias.guardar(
      licencias.nuevo({ tipo, clave, maxAsientos: 1, vencimiento: new Date(Date.now() + dias * DIA) }),
    )
  const rollo = { nombreRollo: '12 x 40 mm', anchoMm: 12, banderaMm: 40, colaMm: 0, codigoRollo: '' }
  for (const [linea1, linea2] of [
    ['RACK A', 'SW P12'],
    ['CAMARA PATIO', ''],
  ] as const)
    await obtenerRotulos().anotarImpresion(
      { linea1, linea2, dobleCara: true, densidad: 2, ...rollo },
      { copias: 2, impresora: 'D110-1234 (aa:bb)' },
    )
  const casco = { nombreCliente: 'Taller Ruiz', idCliente: '', folioVenta: 'A-1042', notas: '' }
  for (const nombrePieza of ['ALTERNADOR VERSA 1.6', 'MARCHA TSURU'])
    await registrarCascoPendiente({ ...casco, nombrePieza, cantidad: 1, importeDeposito: 400 }, {
      via: 'derecho',
    } as never)
  return { '/agregar-licencia': licencia.idUuid, '/promociones/detalle': campana.idUuid }
}
