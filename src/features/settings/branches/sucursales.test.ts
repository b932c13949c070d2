/*
 * Tries the branch rules against a real ServidorNube started for each test, with tills that sign
 * in to it through caja. The first tests stay on one till: what may be deleted or closed, and what
 * happens to stock, batches and transfers when the operative branch changes. The later ones bring
 * in a second till, and synchronise to see how branches made or deleted apart come together. The
 * code under test finds its services through buscar, so after a second caja() it works for the
 * newer till. Stock and notices follow a change with some delay, which is why many expectations
 * sit in vi.waitFor.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { quedanEnLotes } from '#business/goods/pruebas'
import { subir } from '#cloud/filas'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { nuevoUuid } from '#data/database/ids'
import { MATRIZ } from '#data/database/matriz'
import { existenciasPorSucursal } from '#data/ledger/existencias'
import { ListaSucursales, type Sucursal } from '#data/settings/ListaSucursales'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { entrarDePrueba } from '#data/sync/pruebas'
import { ServicioSincronizacion } from '#data/sync/ServicioSincronizacion'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { ServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { responder } from '#features/pos/pruebas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { pedirAjuste } from '#features/warehouse/permisoAjuste'
import { SIN_PAPELES } from '#features/warehouse/receipts/Ingreso'
import { pedirIngreso } from '#features/warehouse/receipts/permisoIngreso'
import { obtenerIngresos } from '#features/warehouse/receipts/ServicioIngresos'
import { registrarAjusteStock } from '#features/warehouse/registrarAjusteStock'
import { ControladorTraspaso } from '#features/warehouse/transfers/ControladorTraspaso'
import { corregirLlegada, leerTraspasos } from '#features/warehouse/transfers/traspasosHechos'
import { abrirRuta, limpiarYAbrirRuta, navegador } from '#nav/routes/navegador'
import { buscar, registrar, vaciarRegistro } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { receptores } from '../../../app/receptores'
import { activarSucursal, crearSucursal, eliminarSucursal, fallaNombre, MOTIVOS } from './cambiarSucursales'
import { vigilarSucursal } from './vigilarSucursal'

const INGRESO = {
  idProveedor: '',
  ...SIN_PAPELES,
  conIva: false,
  aCredito: false,
}

/**
 * Functions that stop what a test has started, such as the watchers from vigilarSucursal;
 * afterEach runs them.
 */
let servidor: ServidorNube
let soltar: (() => void)[] = []
// Each test has its own server with one business, so no branch or movement carries over to the
// next.
beforeEach(async () => {
  servidor = new ServidorNube()
  await servidor.escuchar()
  crearCuenta(servidor.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' })
})
// Watchers are stopped while the registry and the server still exist, since they work with both
// the branches and the preferences registered there.
afterEach(async () => {
  for (const uno of soltar) uno()
  soltar = []
  vaciarRegistro()
  await servidor.cerrar()
})

/** A new till of the business; it knows nothing of the others before it synchronises. */
async function caja() {
  await entrarDePrueba(servidor.url)
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('ListaArticulos', new ListaArticulos())
  const lista = registrar('ListaSucursales', new ListaSucursales())
  const sincronizacion = registrar('ServicioSincronizacion', new ServicioSincronizacion(receptores))
  // The names are looked up right after this, so the list has to be loaded before the till is
  // handed over.
  await lista.carga
  return {
    nombres: () => lista.sucursales.map(({ nombre }) => nombre),
    de: (nombre: string) => lista.sucursales.find(otra => otra.nombre === nombre)!,
    sincronizar: () => sincronizacion.sincronizar({ forzar: true }),
  }
}
const operarEn = ({ idUuid }: Sucursal) => buscar('PreferenciasApp').cambiar({ sucursalOperativa: idUuid })
/**
 * A fresh sku at each call makes every delivery an article of its own, though they share a name.
 * The stock lands in the branch that is operative at that moment.
 */
const recibir = (deltaStock: number) =>
  new ServicioArticulos().crearArticuloLocal(
    { nombre: 'TALADRO', sku: nuevoUuid(), precioVenta: 9 },
    { deltaStock },
  )

test('only what may go goes, and whoever may not is told why', async () => {
  const { de, nombres } = await caja()
  await recibir(3)
  // With a single branch the count is refused before its 3 pieces are looked at. The same call
  // further down meets the goods instead, because Norte exists by then.
  await expect(eliminarSucursal(de('Matriz'))).rejects.toThrow(MOTIVOS.ultima_sucursal)
  expect(fallaNombre(' MATRIZ ')).toBe('Ya hay una sucursal con ese nombre')
  const norte = await crearSucursal(' Norte ')
  // Whoever opened it stands where he stood.
  expect(buscar('ListaSucursales').aqui).toMatchObject({ idUuid: MATRIZ })
  await expect(eliminarSucursal(de('Matriz'))).rejects.toThrow(MOTIVOS.con_existencia)
  await activarSucursal(norte, false)
  // Norte was closed just before, so closing Matriz would leave no active branch for the tills.
  await expect(activarSucursal(de('Matriz'), false)).rejects.toThrow('Es la única sucursal activa')
  buscar('RolActual').fijarRol('ENCARGADO')
  await expect(eliminarSucursal(norte)).rejects.toThrow(MOTIVOS.sin_permiso)
  buscar('RolActual').fijarRol('ADMINISTRADOR')
  // What was sold there below zero would be missing in the other one.
  await operarEn(norte)
  // Looked up again because norte was taken before the branch was closed and still says it is
  // active.
  await activarSucursal(de('Norte'), true)
  await buscar('ListaArticulos').carga
  const [taladro] = buscar('ListaArticulos').todos
  const vender = (delta: number) => registrarAjusteStock([{ articulo: taladro!, delta }], 'CONTEO')
  // Norte has none of the drills, so the count takes it to -2 while Matriz keeps its 3.
  await vender(-2)
  await operarEn(de('Matriz'))
  // The check for goods above zero lets -2 pass; the second one, with '<', is what refuses here.
  await expect(eliminarSucursal(norte)).rejects.toThrow('bajo cero')
  await operarEn(norte)
  // -2 + 2 = 0, and at exactly zero neither check objects.
  await vender(2)
  await eliminarSucursal(norte)
  expect(nombres()).toEqual(['Matriz'])
  // The till stood in Norte when it was deleted. It ends up showing the 3 pieces of Matriz.
  await vi.waitFor(() => expect(buscar('ListaArticulos').todos[0]!.stock).toBe(3))
})

test('goods of a branch that was closed come home, and none are sent there', async () => {
  const { de } = await caja()
  await recibir(3)
  await operarEn(await crearSucursal('Norte'))
  await buscar('ListaArticulos').carga
  const [taladro] = buscar('ListaArticulos').todos
  // Norte is operative here, so the 4 pieces go there and Matriz stays at 3.
  await registrarAjusteStock([{ articulo: taladro!, delta: 4 }], 'CONTEO')
  await activarSucursal(de('Norte'), false)
  // Nobody chose Matriz: closing the operative branch is enough to move the till.
  await vi.waitFor(() => expect(buscar('ListaSucursales').aqui.nombre).toBe('Matriz'))
  const traspasar = async (origen: string, destino: string) => {
    const traspaso = new ControladorTraspaso()
    await traspaso.empezar({
      producto: taladro!.idUuid,
      cantidad: '4',
      origen: de(origen).idUuid,
      destino: de(destino).idUuid,
    })
    // Not awaited yet, because a failed save shows a notice that has to be answered before the
    // promise can settle.
    const guardado = traspaso.f.guardar()
    if (traspaso.f.falla) await responder(['aviso'])
    await guardado
    traspaso.alCerrar()
    return traspaso.f.falla?.mensaje
  }
  // A closed branch can't be a destination but still serves as an origin, so its goods can get
  // out: 3 + 4 = 7 in Matriz. Norte is then empty and may be deleted.
  expect(await traspasar('Matriz', 'Norte')).toBe('Elige a dónde va')
  expect(await traspasar('Norte', 'Matriz')).toBeUndefined()
  await vi.waitFor(() => expect(buscar('ListaArticulos').todos[0]!.stock).toBe(7))
  await eliminarSucursal(de('Norte'))
})

test('a till that moves to another branch leaves the batches where their goods lie', async () => {
  const { de } = await caja()
  registrar('ListaProveedores', new ListaProveedores())
  const articulo = await new ServicioArticulos().crearArticuloLocal(
    { nombre: 'CREMA', perecedero: true },
    { deltaStock: 0 },
  )
  const ingresar = async (cantidad: number) =>
    obtenerIngresos().crearIngreso(
      { ...INGRESO, lineas: [{ articulo, cantidad, costo: 5, nota: '' }] },
      (await pedirIngreso([]))!,
    )
  await ingresar(15)
  const { idUuid } = await new ServicioArticulos().crearArticuloLocal({ nombre: 'SIN EXISTENCIA' })
  await buscar('ListaArticulos').carga
  // Kept to compare by identity: after the change of branch the very same object has to be in the
  // list, which shows that an article without stock wasn't read anew.
  const otro = buscar('ListaArticulos').porUuid(idUuid)
  await operarEn(await crearSucursal('Norte'))
  await vi.waitFor(() => expect(buscar('ListaArticulos').todos[0]!.stock).toBe(0))
  // Of a large catalogue nothing is read again but the figures.
  expect(buscar('ListaArticulos').porUuid(idUuid)).toBe(otro)
  await ingresar(3)
  // Only the batch received in Norte counts here. The 15 of Matriz are out of sight until the till
  // goes back, and are then whole.
  await vi.waitFor(async () => expect(await quedanEnLotes()).toEqual([3]))
  await operarEn(de('Matriz'))
  await vi.waitFor(async () => expect(await quedanEnLotes()).toEqual([15]))
})

test('whoever opens another shop sends half of everything there at once', async () => {
  const { de } = await caja()
  await recibir(3)
  await recibir(1)
  await recibir(40)
  await crearSucursal('Norte')
  const traspaso = new ControladorTraspaso()
  await traspaso.empezar({})
  // Half of 3 sends 1 and half of 40 sends 20, while half of a single piece sends nothing, so two
  // lines are filled.
  expect(await traspaso.surtir({ departamento: '', parte: 0.5 })).toBe(2)
  // What stands there already keeps its quantity.
  expect(await traspaso.surtir({ departamento: '', parte: 1 })).toBe(1)
  await traspaso.f.guardar()
  traspaso.alCerrar()
  const articulos = buscar('ListaArticulos').todos.map(({ idUuid }) => idUuid)
  const hay = await existenciasPorSucursal(articulos)
  const en = (nombre: string) => articulos.map(uuid => hay(uuid, de(nombre).idUuid)).sort((a, b) => a - b)
  // Each row is sorted by itself, so the columns don't stand for articles. By article the stock
  // left and sent is 2 and 1, 0 and 1, 20 and 20.
  expect([en('Matriz'), en('Norte')]).toEqual([
    [0, 2, 20],
    [1, 1, 20],
  ])
  const [hecho] = await leerTraspasos()
  expect(hecho!.lineas.map(({ cantidad }) => cantidad).sort()).toEqual([1, 1, 20])

  // Of the twenty that were sent three never left, and two of the others are lost.
  const veinte = hecho!.lineas.find(({ cantidad }) => cantidad === 20)!
  // Three that never left go back to Matriz, 20 + 3 = 23. The next correction, from 17 to 15,
  // carries perdidas, so those two return nowhere: 23 + 15 is 38 of the 40.
  await corregirLlegada(hecho!, veinte, 17)
  await corregirLlegada(hecho!, veinte, 15, { perdidas: (await pedirAjuste([]))! })
  // Once 15 has been noted the figure can't be raised to 16 again.
  await expect(corregirLlegada(hecho!, veinte, 16)).rejects.toThrow('Eso ya se había anotado.')
  const quedan = await existenciasPorSucursal([veinte.articulo])
  expect([de('Matriz'), de('Norte')].map(({ idUuid }) => quedan(veinte.articulo, idUuid))).toEqual([23, 15])
})

test('what another branch sends comes here, unless somebody says where else', async () => {
  const { de } = await caja()
  for (const nombre of ['Norte', 'Sur']) await crearSucursal(nombre)
  // Creating a branch leaves the till where it was, so it has to be moved to Sur by hand.
  await buscar('PreferenciasApp').cambiar({ sucursalOperativa: de('Sur').idUuid })
  const vaDe = async (consulta: Record<string, string>) => {
    const traspaso = new ControladorTraspaso()
    await traspaso.empezar(consulta)
    traspaso.alCerrar()
    const { origen, destino } = traspaso.f.datos
    return [origen, destino].map(id => buscar('ListaSucursales').nombreDe(id))
  }
  // With Norte as the origin the till's own branch becomes the destination. Without a query its
  // own branch is the origin, and the destination falls on Matriz.
  expect(await vaDe({ origen: de('Norte').idUuid })).toEqual(['Norte', 'Sur'])
  expect(await vaDe({})).toEqual(['Sur', 'Matriz'])
})

test('two tills that each add a branch without network have the first one once', async () => {
  const una = await caja()
  await crearSucursal('Norte')
  await una.sincronizar()
  const otra = await caja()
  // The second till hasn't synchronised yet, so it adds Sur without knowing of Norte. Matriz must
  // still appear once when both histories meet.
  await crearSucursal('Sur')
  await otra.sincronizar()
  await otra.sincronizar()
  expect(otra.nombres()).toEqual(['Matriz', 'Norte', 'Sur'])
})

test('a branch in which others have goods comes back, and a till whose branch is gone says where it stands', async () => {
  const una = await caja()
  await operarEn(await crearSucursal('Norte'))
  await una.sincronizar()
  const otra = await caja()
  await otra.sincronizar()
  expect(otra.nombres()).toEqual(['Matriz', 'Norte'])
  // Somebody receives goods there while this till is offline.
  const [norte, negocio] = [
    otra.de('Norte'),
    servidor.nube.almacen.una<{ id: string }>('SELECT id FROM negocios')!,
  ]
  // The movement goes straight into the cloud and not through this till. Its own ledger shows
  // Norte empty, so the local checks let the deletion pass and only the cloud can refuse it.
  const movimiento = { id_producto: nuevoUuid(), cantidad: 4, id_sucursal: norte.idUuid }
  const cambio = { tabla: 'movimientos_inventario', id: nuevoUuid(), campos: movimiento }
  subir(servidor.nube.almacen, negocio.id, 'dueno', [cambio])
  await operarEn(norte)
  // Watching starts with the till already in Norte, so the deletion is the change it has to
  // announce.
  soltar.push(vigilarSucursal())
  await eliminarSucursal(norte)
  await vi.waitFor(() => expect(avisos.banner?.mensaje).toBe('Este equipo opera ahora en «Matriz».'))
  // This synchronisation brings the refusal: the deletion is taken back, the reason shown, and
  // Norte returns to the list.
  await otra.sincronizar()
  await vi.waitFor(() => expect(avisos.banner?.mensaje).toBe(MOTIVOS.con_existencia))
  await vi.waitFor(() => expect(otra.nombres()).toEqual(['Matriz', 'Norte']))
})

test('a till that joins a shop with several branches is asked until somebody says where it stands', async () => {
  const una = await caja()
  await crearSucursal('Norte')
  await una.sincronizar()
  const otra = await caja()
  soltar.push(vigilarSucursal())
  void limpiarYAbrirRuta('/')
  await otra.sincronizar()
  // Closing the question without an answer must leave the preference empty, so that the next
  // watcher asks again.
  await responder(['dialogo', undefined])
  expect(buscar('PreferenciasApp').sucursalOperativa).toBe('')
  soltar.push(vigilarSucursal())
  await responder(['dialogo', otra.de('Norte').idUuid])
  await vi.waitFor(() => expect(buscar('ListaSucursales').aqui.nombre).toBe('Norte'))
})

test('who has said where the till stands before he comes home isn’t asked there', async () => {
  const una = await caja()
  await crearSucursal('Norte')
  await una.sincronizar()
  const otra = await caja()
  // The till is on the branches page when the synchronisation brings Norte, so the question has no
  // home page to appear on before a branch is chosen.
  void limpiarYAbrirRuta('/')
  void abrirRuta('/sucursales')
  soltar.push(vigilarSucursal())
  await otra.sincronizar()
  await operarEn(otra.de('Norte'))
  void limpiarYAbrirRuta('/')
  // That something doesn't appear can't be waited for, so a dialog gets 50 ms to open before the
  // stack is read. Only the home page may be in it.
  await new Promise(seguir => setTimeout(seguir, 50))
  expect(navegador.pila.map(({ nombre }) => nombre)).toEqual(['/'])
})
