/*
 * Runs the customer service against a test database and follows each write from the call, through
 * the `outbox` entry meant for the cloud, to the list that screens read. `abrir` sets up database,
 * role, list and service before each test. Calling it again with the folder of the current
 * database stands for a restart, and without a folder it starts afresh under another role. Tests
 * reach everything through `tienda`, `servicio` and `lista`, which each call replaces, so
 * customers created before it are found again only if the folder was passed on.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { nuevoUuid } from '#data/database/ids'
import { guardarDeNube } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { escribirFilas } from '#data/sync/Receptor'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { navegador } from '#nav/routes/navegador'
import { registrar } from '#registry'
import { filtrarClientes } from './buscarClientes'
import { clienteAFila, leerClienteFila } from './filaCliente'
import { ListaClientes } from './ListaClientes'
import { nuevaAltaRapida } from './quick-add/nuevaAltaRapida'
import { recibirClientes } from './recibirClientes'
import { autorizarCredito, ErrorCreditoSinAutorizar, ServicioClientes } from './ServicioClientes'

let tienda: Awaited<ReturnType<typeof abrirBaseDePrueba>>
let servicio: ServicioClientes
let lista: ListaClientes

/**
 * The list is registered before the service is used because the service looks customers up there
 * by UUID. Waiting for `carga` matters after a restart: without it a test could look into the list
 * before the stored customers are in it.
 */
async function abrir(rol = 'ADMINISTRADOR', carpeta?: string) {
  tienda = await abrirBaseDePrueba({ carpeta })
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol(rol))
  lista = registrar('ListaClientes', new ListaClientes())
  servicio = registrar('ServicioClientes', new ServicioClientes())
  await lista.carga
}
beforeEach(() => abrir())

/**
 * Sorted by `id`, so the first element is the oldest entry; tests that create a customer first
 * find `cliente.crear` there.
 */
const enCola = () =>
  tienda.base.consultar<{ op: string; payloadJson: string }>('SELECT op, payloadJson FROM outbox ORDER BY id')

it('keeps a new customer through a restart, and tells the cloud of him', async () => {
  const cliente = await servicio.crearClienteLocal({ aliasCliente: 'ANA', telefonoCliente: '5551234567' })
  expect(cliente.idCliente).toBeGreaterThan(0)
  // `toBe` asks for the very same object: `crearClienteLocal` answers with what the list holds
  // after the write, not with the object it built itself.
  expect(lista.porNumero(cliente.idCliente)).toBe(cliente)

  const [entrada] = await enCola()
  expect(entrada?.op).toBe('cliente.crear')
  // Only an alias was given, yet the row carries it as `nombre` too. Matching an array also
  // compares its length, so exactly one row may be queued.
  expect(JSON.parse(entrada!.payloadJson).filas).toMatchObject([
    {
      tabla: 'clientes',
      id: cliente.idUuid,
      campos: { nombre: 'ANA', alias: 'ANA', telefono: '5551234567' },
    },
  ])

  await abrir('ADMINISTRADOR', tienda.plataforma.carpeta)
  expect(lista.todos).toMatchObject([
    { idUuid: cliente.idUuid, idCliente: cliente.idCliente, aliasCliente: 'ANA', soloEnEquipo: true },
  ])
})

it('writes only what changed, and leaves the debt alone', async () => {
  const ana = await servicio.crearClienteLocal({ aliasCliente: 'ANA', rfcCliente: 'AAA010101AAA' })
  // A debt slipped into the customer as seen must not be written: `guardarCliente` starts from the
  // list's current record and uses this one only to tell which fields the user changed. Hence 0
  // below, not 80.
  const anotada = { ...ana, deudaCliente: 80 }
  const cambiada = await servicio.guardarCliente(anotada, { direccionCliente: 'CALLE 5', rfcCliente: '' })
  expect(cambiada).toMatchObject({ direccionCliente: 'CALLE 5', rfcCliente: '', deudaCliente: 0 })
  const edicion = (await enCola()).find(({ op }) => op === 'cliente.actualizar')
  // `toEqual` on the whole object proves that no unchanged field travels. The emptied RFC is sent
  // as an empty text, since leaving it out would mean that it hadn't changed.
  expect(JSON.parse(edicion!.payloadJson).filas[0].campos).toEqual({ direccion: 'CALLE 5', rfc: '' })
})

it('knows what a customer owes who comes after his sale, and after a restart', async () => {
  const id = nuevoUuid()
  // Brings in a row as if the cloud had sent it; rows of `clientes` go through `recibirClientes`.
  const llega = (tabla: string, deQuien: string, campos: object) =>
    guardarDeNube([{ tabla, id: deQuien, campos: { ...campos } }], (tx, filas) =>
      escribirFilas(tx, filas, { clientes: recibirClientes }),
    )
  // The sale names a customer whom this device doesn't know yet. The restart that follows drops
  // what was in memory, so the 80 can only come from what was stored.
  await llega('ventas', nuevoUuid(), { estado: 'cerrada', id_cliente: id, pago_credito: 80 })
  await abrir('ADMINISTRADOR', tienda.plataforma.carpeta)
  await llega('clientes', id, { nombre: 'Ana' })
  const ana = lista.porUuid(id)!
  expect(ana.deudaCliente).toBe(80)
  // Nor can it be forgotten with her.
  const permiso = (await pedirPermiso('acc.clientes.eliminar', { lineas: [] }))!
  // The balance is checked before anything is registered, so a refusal leaves the customer
  // untouched.
  await expect(servicio.eliminarClientes([ana], permiso)).rejects.toThrow('tiene saldo pendiente')
  expect(lista.porUuid(id)).toBeDefined()
})

it('keeps a customer who still has containers of the shop', async () => {
  registrar('ServicioModulos', { activo: () => true } as never)
  const ana = await servicio.crearClienteLocal({ aliasCliente: 'ANA' })
  await tienda.base.ejecutar(
    "INSERT INTO sync_hecho (tabla, id, json, updatedAt) VALUES ('envases_retornables', 'e', '{\"nombre\":\"REJA\"}', '')",
  )
  // The container `e` gives the name and this loan the quantity, which together make "REJA: 3" in
  // the message. Ana owes no money, so the check of balances lets her pass and the one of
  // containers stops her.
  await tienda.base.ejecutar(
    `INSERT INTO movimientos_envases (id, id_sucursal, id_envase, id_cliente, tipo, cantidad, fecha_movimiento, updated_at)
     VALUES ('m', 's', 'e', '${ana.idUuid}', 'prestamo', 3, '', '')`,
  )
  const permiso = (await pedirPermiso('acc.clientes.eliminar', { lineas: [] }))!
  await expect(servicio.eliminarClientes([ana], permiso)).rejects.toThrow('aún tiene envases: REJA: 3')
  // Nor where nobody can tell.
  await tienda.base.ejecutar('ALTER TABLE movimientos_envases RENAME TO perdida')
  // With the table gone the count can't be read. The error passes through `eliminarClientes`
  // before it registers anything: not knowing counts as a reason to keep her.
  await expect(servicio.eliminarClientes([ana], permiso)).rejects.toThrow('movimientos_envases')
  expect(lista.porUuid(ana.idUuid)).toBeDefined()
})

it('gives credit only with the owner’s consent', async () => {
  // Obtained while the role is still the administrator's, who gets it without a dialog; the seller
  // then only hands it over.
  const creditoAutorizado = await autorizarCredito({ idCliente: 0, nombre: 'Ana', antes: 0, ahora: 500 })
  await abrir('VENDEDOR')
  await expect(servicio.crearClienteLocal({ aliasCliente: 'ANA', creditoCliente: 500 })).rejects.toThrow(
    ErrorCreditoSinAutorizar,
  )
  const ana = await servicio.crearClienteLocal(
    { aliasCliente: 'ANA', creditoCliente: 500 },
    { creditoAutorizado },
  )
  // Consent holds for one limit: that for 500 doesn't cover 800.
  await expect(servicio.guardarCliente(ana, { creditoCliente: 800 }, { creditoAutorizado })).rejects.toThrow(
    ErrorCreditoSinAutorizar,
  )
  // No consent is passed, and none is needed: 500.004 counts as the same amount as 500. The value
  // is still written as given, along with the e-mail.
  await servicio.guardarCliente(ana, { creditoCliente: 500.004, emailCliente: 'ana@correo.mx' })
  expect(lista.todos).toMatchObject([{ creditoCliente: 500.004, emailCliente: 'ana@correo.mx' }])
})

it('asks for that consent at the counter, and saves once however often it is told to', async () => {
  await abrir('VENDEDOR')
  const alta = nuevaAltaRapida(' ana ')
  alta.cambiar('credito', '300')
  // The second call comes while the first still waits for consent. Both must end with the one
  // answer, here a refusal, and neither may save.
  const primero = alta.guardar()
  const segundo = alta.guardar()
  await vi.waitUntil(() => navegador.tope?.nombre === 'autorizacion')
  navegador.cerrarEntrada(navegador.tope!, false)
  expect(await primero).toBeUndefined()
  // The refusal puts the credit back to 0, so the next attempt goes from 0 to 0 and asks nobody.
  expect(alta.datos.credito).toBe('0')
  expect(await segundo).toBeUndefined()
  expect(lista.todos).toHaveLength(0)

  // Two calls at once again, this time with nothing to ask: one customer must come of them, not
  // two.
  const [cliente] = await Promise.all([alta.guardar(), alta.guardar()])
  expect(cliente).toMatchObject({ aliasCliente: 'ANA', creditoCliente: 0 })
  expect(lista.todos).toHaveLength(1)
})

it('takes who is there already for whom the counter was about to add, with what was typed and not known', async () => {
  const lupe = await servicio.crearClienteLocal({ aliasCliente: 'DOÑA LUPE', rfcCliente: 'AAA010101AAA' })
  const alta = nuevaAltaRapida('dona lupe')
  alta.cambiar('telefono', '2221234567')
  alta.cambiar('nombreFacturacion', 'Otra')
  alta.cambiar('credito', '300')
  const guardado = alta.guardar()
  // Closing the dialog with Lupe answers that she is the one meant. "dona lupe" had found "DOÑA
  // LUPE" despite case and tilde.
  navegador.cerrarEntrada(await vi.waitUntil(() => navegador.tope), lupe)
  // Of the three fields typed only the phone reaches her record; the billing name and the credit
  // limit are dropped.
  expect(await guardado).toMatchObject({
    idUuid: lupe.idUuid,
    telefonoCliente: '2221234567',
    nombreFacturacion: '',
    creditoCliente: 0,
  })
  expect(lista.todos).toHaveLength(1)
})

it('finds customers by any of their words, the last chosen first', async () => {
  const ana = await servicio.crearClienteLocal({ aliasCliente: 'ANA', nombreCliente: 'ANA PÉREZ' })
  const beto = await servicio.crearClienteLocal({
    aliasCliente: 'DON BETO',
    telefonoCliente: '5550001111',
    rfcCliente: 'BEGA850101AB1',
  })
  await servicio.crearClienteLocal({ aliasCliente: 'VIEJO', eliminadoCliente: 'S' })
  servicio.recordar(beto)
  // The hidden customer is missing, and Beto leads because `recordar` put him first.
  expect(servicio.paraElegir).toEqual([beto, ana])
  // Reads `paraElegir` anew at each call, so later calls of `recordar` count.
  const hallar = (texto: string) => filtrarClientes(servicio.paraElegir, texto)
  // Order of words, accents and outer blanks don't matter. The next lines find by the end of a
  // phone number, by part of an RFC with a hyphen in it, and by the customer's number.
  expect(hallar(' perez ana ')).toEqual([ana])
  expect(hallar('0001111')).toEqual([beto])
  expect(hallar('bega-850101')).toEqual([beto])
  expect(hallar(String(ana.idCliente))).toEqual([ana])
  const otraAna = await servicio.crearClienteLocal({ aliasCliente: 'ANA PÉREZ, LA NIETA' })
  servicio.recordar(otraAna)
  // The granddaughter was chosen last, yet Ana comes first: the text is her whole name, and only
  // the beginning of the other's alias.
  expect(hallar('ana perez')).toEqual([ana, otraAna])
  const ramon = await servicio.crearClienteLocal({ aliasCliente: 'RAMÓN PÉREZ' })
  const fonda = await servicio.crearClienteLocal({ aliasCliente: 'FONDA', nombreFacturacion: 'RAMÓN RUIZ' })
  servicio.recordar(fonda)
  // Here too the better match beats the later choice: Ramón has the word in his alias, the other
  // only in the billing name.
  expect(hallar('ramon')).toEqual([ramon, fonda])
})

it('reads from a row of the cloud what another station wrote, and keeps what a row has no place for', async () => {
  const ana = await servicio.crearClienteLocal({
    aliasCliente: 'ANA',
    enviarFacturaEmail: true,
    creditoCliente: 50,
  })
  // The row says 80 where this device has 50, as if another station had raised the limit.
  const fila = { id: ana.idUuid, ...clienteAFila({ ...ana, creditoCliente: 80 }) }
  const guardada = { ...ana, deudaCliente: 30 }
  // The limit comes from the row and the debt of 30 from the stored customer. `soloEnEquipo` turns
  // false because a row from the cloud proves that he is known there.
  expect(leerClienteFila(fila, guardada)).toMatchObject({
    idCliente: ana.idCliente,
    aliasCliente: 'ANA',
    creditoCliente: 80,
    enviarFacturaEmail: true,
    deudaCliente: 30,
    soloEnEquipo: false,
  })
  // A row without a name must not blank the one already stored.
  expect(leerClienteFila({ id: ana.idUuid, telefono: '5550001111' }, guardada).aliasCliente).toBe('ANA')
})
