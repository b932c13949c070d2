/*
 * Opens the database in the shop's folder, writes warehouse records through the program's own
 * lists and services, and hands back which record each page should open. The lists registered at
 * the start are shared through the registry with the module and customer-service steps, which look
 * them up by name. So registration and loading come first, and the registry is emptied and the
 * database closed only after the last step has written.
 */
import { obtenerSeries } from '#business/goods/ListaSeries'
import { nuevoUuid } from '#data/database/ids'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { obtenerAhorros } from '#features/accounts/savings/ListaAhorros'
import { moverAhorro } from '#features/accounts/savings/moverAhorro'
import { agregarDePrelista } from '#features/autoparts/vehicles/aplicarPrelista'
import { prelistaDe } from '#features/autoparts/vehicles/prelistas'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { ListaClientes } from '#features/customers/ListaClientes'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { ServicioPedidosProveedor } from '#features/suppliers/orders/ServicioPedidosProveedor'
import { obtenerConteos } from '#features/warehouse/counts/ListaConteos'
import { obtenerIngresos } from '#features/warehouse/receipts/ServicioIngresos'
import { registrar, vaciarRegistro } from '#registry'
import { surtirCrm } from './surtirCrm'
import { surtirJornada } from './surtirJornada'
import { surtirModulos } from './surtirModulos'

/** Suppliers, an order, a receipt on credit, a count and money put aside for the shop in that folder; the answer is the record of each page. */
export async function surtirAlmacen(carpeta: string): Promise<Record<string, string>> {
  const { plataforma } = await abrirBaseDePrueba({ carpeta })
  const articulos = registrar('ListaArticulos', new ListaArticulos())
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  const clientes = registrar('ListaClientes', new ListaClientes())
  await Promise.all([articulos.carga, proveedores.carga, clientes.carga])
  // This supplier is kept because the receipt and three of the pages point at it; the second one
  // only fills the list.
  const norte = await proveedores.guardar(
    proveedores.nuevo({ nombre: 'ABARROTES DEL NORTE', telefono: '8112345678', rfc: 'ANO010203AB1' }),
  )
  await proveedores.guardar(proveedores.nuevo({ nombre: 'FERRETERA LÓPEZ', contacto: 'Chuy López' }))
  // The last three articles run through the order, the receipt and the serial number, so their
  // pages have something to show.
  const surtidos = articulos.todos.slice(-3)
  const pedido = await registrar('ServicioPedidosProveedor', new ServicioPedidosProveedor()).crear(
    'Surtido semanal',
    surtidos.map(articulo => ({ articulo, cantidad: 12 })),
    {} as never,
  )
  // Six of each article come in at its own purchase price, half of the twelve ordered. It is on
  // credit, so that the supplier's debt pages have a debt to show.
  const recibido = {
    idProveedor: norte.idUuid,
    referencia: 'F-1024',
    observaciones: '',
    folioProveedor: 'F-1024',
    uuidCfdi: '',
    aCredito: true,
    conIva: false,
    fecha: new Date(),
    lineas: surtidos.map(articulo => ({ articulo, cantidad: 6, costo: articulo.precioCompra, nota: '' })),
  }
  const ingreso = await obtenerIngresos().crearIngreso(recibido, { via: 'derecho' } as never)
  const conteo = await obtenerConteos().crear('', 'Cierre de mes')
  await obtenerSeries().altaSeries({ articulo: surtidos[0]!, series: ['SN-0001'], mesesGarantia: 12 })
  const ahorros = obtenerAhorros()
  await ahorros.carga
  // The saved record is the one to move money into, and its id goes to the page. The deposit of
  // 1500 is an eighth of the goal of 12,000.
  const ahorro = await ahorros.guardar(ahorros.nuevo({ nombre: 'Aguinaldo', meta: 12_000 }))
  const apartado = {
    monto: 1500,
    metodo: 'EFECTIVO',
    fuente: 'BANCO',
    nota: '',
    uuid: nuevoUuid(),
  } as const
  await moverAhorro(ahorro, 'deposito', apartado, {} as never)
  await agregarDePrelista(prelistaDe('auto_camioneta'))
  await surtirJornada()
  // This has to run while the lists above are still registered: the modules look up articles,
  // customers and suppliers there, and the step after it looks up suppliers.
  const deModulos = await surtirModulos()
  const deCrm = await surtirCrm()
  // Emptied before the closing, so that nothing later in this process finds a list that belongs to
  // a closed database.
  vaciarRegistro()
  await plataforma.cerrar()
  // The entries written out here come after the spreads, so they win if a step answers for the
  // same page.
  return {
    ...deModulos,
    ...deCrm,
    '/actualizar-proveedor': norte.idUuid,
    '/deuda-proveedor': norte.idUuid,
    '/deudas/cinta': norte.idUuid,
    '/ahorros/cinta': ahorro.idUuid,
    '/pedido-proveedor-detalle': pedido.idUuid,
    '/detalle-ingreso-mercancia': ingreso.idUuid,
    '/almacen/conteo-detalle': conteo.idUuid,
    '/almacen/kardex': surtidos[0]!.idUuid,
    '/almacen/ajuste-stock': surtidos[0]!.idUuid,
  }
}
