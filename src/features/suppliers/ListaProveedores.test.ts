/*
 * Runs the supplier list, its form and its debt against a test database opened anew for each test.
 * Purchases are written as plain operations, payments and adjustments go through their own
 * functions, and the tests then read from the list what is owed. A debt below zero means that the
 * supplier owes the shop. The setup signs in an administrator, and the last test changes to a
 * seller to see what is refused.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { registrarOperacion } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { pedirPermisoDeuda } from '#features/accounts/pedirPermisoDeuda'
import { responder } from '#features/pos/pruebas'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { navegador } from '#nav/routes/navegador'
import { registrar } from '#registry'
import { prepararOpciones } from '#ui/fields/filtrarOpciones'
import type { AccionEncabezado } from '#ui/pages/accionesEncabezado'
import { ControladorDeudaProveedor } from './debt/ControladorDeudaProveedor'
import { ajustarDeuda, pagarProveedor } from './debt/deudas'
import { nuevoFormularioProveedor } from './form/nuevoFormularioProveedor'
import { ListaProveedores } from './ListaProveedores'
import { depuradorProveedores } from './list/depuradorProveedores'

let lista: ListaProveedores
beforeEach(async () => {
  // The order counts: the list reads from the database, so that is opened first, and carga is
  // awaited so that no test looks into a half-read list.
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol('ADMINISTRADOR'))
  lista = registrar('ListaProveedores', new ListaProveedores())
  await lista.carga
})

/**
 * Good for the administrator of the setup, who is given one; the ! drops the null of a refusal.
 */
const permiso = async () => (await pedirPermisoDeuda('', 0, 0))!

/**
 * The given fields come last and win over estado 'recibida'. Resolves to the row's id, and with
 * that id passed in again the same purchase is changed instead of a second one made.
 */
const compra = (proveedor: string, campos: object, id = nuevoUuid()) =>
  registrarOperacion({
    tipo: 'ingreso.crear',
    descripcion: 'Ingreso',
    filas: [{ tabla: 'compras', id, campos: { id_proveedor: proveedor, estado: 'recibida', ...campos } }],
  }).then(() => id)

test('what is owed follows from what was bought on credit, paid and put right', async () => {
  const f = nuevoFormularioProveedor()
  f.cambiar('nombre', 'del norte')
  f.cambiar('telefono', '222 123 4567')
  f.cambiar('rfc', 'dno 010101-aa1')
  f.cambiar('deuda', '1,250')
  const { idUuid } = (await f.guardar())!
  // A function, because a changed supplier is a new record: one kept from before would show the
  // old debt.
  const deuda = () => lista.porUuid(idUuid)?.deuda
  expect(lista.porUuid(idUuid)).toMatchObject({
    nombre: 'DEL NORTE',
    telefono: '2221234567',
    rfc: 'DNO010101AA1',
    deuda: 1250,
  })

  // Of these three just the first is owed: 1250 + 300 = 1550. The second was paid in cash, and the
  // third is merely ordered, so its 500 doesn't count yet.
  const comprado = await compra(idUuid, { a_credito: true, total: 300 })
  await compra(idUuid, { forma_pago: 'CONTADO', total: 90 })
  await compra(idUuid, { estado: 'pedido', monto_credito: 500 })
  expect(deuda()).toBe(1550)
  await pagarProveedor(lista.porUuid(idUuid)!, { monto: 50.5, fuente: 'BANCO' }, await permiso())
  expect(deuda()).toBe(1499.5)
  // Lands on 0 by a movement of -1499.5, not by wiping what came before.
  await ajustarDeuda(lista.porUuid(idUuid)!, 0, await permiso())
  expect(deuda()).toBe(0)
  // Takes the 300 of the first purchase out again. The payment and the adjustment stand, so 0 -
  // 300 = -300.
  await compra(idUuid, { estado: 'cancelada' }, comprado)
  expect(deuda()).toBe(-300)
  // Saving another field must leave the debt alone, even one below zero, which the form wouldn't
  // take if typed.
  const edicion = nuevoFormularioProveedor(lista.porUuid(idUuid))
  edicion.cambiar('contacto', 'ANA')
  await edicion.guardar()
  expect(lista.porUuid(idUuid)).toMatchObject({ contacto: 'ANA', deuda: -300 })
  expect(await revisarLibro()).toEqual([])

  // A second list reads everything from the database: what the first one followed change by change
  // must come out the same.
  const otra = new ListaProveedores()
  await otra.carga
  expect(otra.todos).toEqual(lista.todos)
})

// The cases show which field decides. A saldo above zero wins over monto_credito (300, not 1000);
// with saldo at 0 it is monto_credito (600), and without that the total (1000). With con_iva set
// the saldo of 700 is passed over and the full 1000 counts.
test.each([
  ['another program has paid a part of it', { monto_credito: 1000, saldo: 300, total: 1000 }, 300],
  ['another program tells just its balance', { saldo: 300, total: 1000 }, 300],
  ['another program keeps no balance', { monto_credito: 600, saldo: 0, total: 1000, a_credito: true }, 600],
  ['nobody says how much', { saldo: 0, total: 1000, a_credito: true }, 1000],
  // What was paid here has a row of its own: lowered in the cloud, too, it would count twice.
  ['it was bought here', { monto_credito: 1000, saldo: 700, total: 1000, con_iva: true }, 1000],
])('what is owed for a purchase before anything is paid here, where %s', async (_, campos, debe) => {
  const { idUuid } = await lista.guardar(lista.nuevo({ nombre: 'NORTE' }))
  await compra(idUuid, campos)
  expect(lista.porUuid(idUuid)?.deuda).toBe(debe)
  await pagarProveedor(lista.porUuid(idUuid)!, { monto: 100, fuente: 'BANCO' }, await permiso())
  // Whichever field decided, a payment made here comes off once: 300 leaves 200.
  expect(lista.porUuid(idUuid)?.deuda).toBe(debe - 100)
})

test('what a supplier owes us stays until somebody says that he paid it', async () => {
  const { idUuid } = await lista.guardar(lista.nuevo({ nombre: 'NORTE' }))
  await pagarProveedor(lista.porUuid(idUuid)!, { monto: 300, fuente: 'BANCO' }, await permiso())
  const c = new ControladorDeudaProveedor(idUuid)
  /** Presses the button, and whatever it then says. */
  const pulsar = async (accion: () => Promise<void>) => {
    // Not awaited yet: the action ends in a notice that waits to be closed, so awaiting it here
    // would hang. The notice is closed first, then the action can finish.
    const hecho = accion()
    navegador.cerrarEntrada(await vi.waitUntil(() => navegador.tope))
    await hecho
  }
  // Nothing was typed, so this ends in an error notice and the -300 stays; the field shows blank
  // for a debt below zero. Passing the bare method works because the controller binds its methods.
  await pulsar(c.ajustar)
  expect([c.deuda, lista.porUuid(idUuid)?.deuda]).toEqual(['', -300])
  // A typed 0 is an answer, unlike the blank before it.
  c.escribirDeuda('0')
  await pulsar(c.ajustar)
  expect(lista.porUuid(idUuid)?.deuda).toBe(0)
})

test('a debt that moved while somebody was putting it right is shown to him first', async () => {
  const { idUuid } = await lista.guardar(lista.nuevo({ nombre: 'NORTE' }))
  const deuda = () => lista.porUuid(idUuid)?.deuda
  await ajustarDeuda(lista.porUuid(idUuid)!, 500, await permiso())
  const abrir = () => {
    const f = nuevoFormularioProveedor(lista.porUuid(idUuid))
    // Keeps what is typed under a name, so that a form opened later can take it up; soltar ends
    // that for this form.
    return { f, soltar: f.recordar('borrador') }
  }
  const { f, soltar } = abrir()
  f.cambiar('deuda', '400')
  f.cambiar('contacto', 'ANA')
  // Moves the debt from 500 to 1500 behind the open form, which was opened at 500 and now says
  // 400.
  await compra(idUuid, { monto_credito: 1000, total: 1000, a_credito: true, con_iva: true })
  await f.guardar()
  // The first save writes nothing and tells the new debt.
  expect([f.falla?.mensaje, deuda()]).toEqual(['Cambió mientras tanto: Debes $1,500.00', 1500])
  soltar()
  // The reopened form brings back the contact from the draft, but shows the debt as it is now, not
  // the 400 typed against the old one.
  expect(abrir().f.datos).toMatchObject({ deuda: '1500.00', contacto: 'ANA' })
  // The same form saved again, now that the change was shown, goes through with its 400.
  await f.guardar()
  expect(deuda()).toBe(400)
})

test.each([
  [{}, 'nombre'],
  [{ nombre: 'A', telefono: '222123456' }, 'telefono'],
  [{ nombre: 'A', deuda: '-5' }, 'deuda'],
  [{ nombre: 'A', deuda: 'mucho' }, 'deuda'],
  [{ nombre: 'A', rfc: 'XAXX01' }, 'rfc'],
])('%j is wrong in its %s', async (datos, campo) => {
  const f = nuevoFormularioProveedor()
  // Put straight into the data, past cambiar, so the check on saving meets the values just as
  // written here.
  Object.assign(f.datos, datos)
  // Not awaited on purpose: the failure must be there before the first wait inside guardar, hence
  // before anything could be stored.
  void f.guardar()
  expect(f.falla?.campo).toBe(campo)
})

// The first two have no RFC and are caught by name, with case, hyphen and kind of company left out
// of account. The third has another name but the same RFC. In the last a different RFC outweighs
// the likeness.
test.each([
  [{ nombre: 'Ferre-Norte' }, 'nombre'],
  [{ nombre: 'Ferre Norte, S. de R.L.' }, 'nombre'],
  [{ nombre: 'Tornillos', rfc: 'FNO010101AA1' }, 'rfc'],
  // Another company, though it calls itself alike.
  [{ nombre: 'Ferre Norte SC', rfc: 'FNS020202BB2' }, undefined],
])('with FERRE NORTE, S.A. DE C.V. in the list %j is wrong in its %s', async (datos, campo) => {
  const suyo = { nombre: 'FERRE NORTE, S.A. DE C.V.', rfc: 'FNO010101AA1' }
  await lista.guardar(lista.nuevo(suyo))
  const f = nuevoFormularioProveedor()
  // The cast just satisfies the compiler; clave may be rfc as well.
  for (const [clave, valor] of Object.entries(datos)) f.cambiar(clave as 'nombre', valor)
  await f.guardar()
  expect(f.falla?.campo).toBe(campo)
})

// By the rule above these two names are one, and saving through the list skips the form's check.
// An edit that leaves the name alone must not be stopped by it.
test('two that are one supplier already can still be given another telephone', async () => {
  await lista.guardar(lista.nuevo({ nombre: 'NORTE SA' }))
  const { idUuid } = await lista.guardar(lista.nuevo({ nombre: 'NORTE' }))
  const f = nuevoFormularioProveedor(lista.porUuid(idUuid))
  f.cambiar('telefono', '2221234567')
  await f.guardar()
  expect(lista.porUuid(idUuid)?.telefono).toBe('2221234567')
})

// The row is saved, but the list's own test of a record trims the name and leaves it out.
test('one without a name, as another program may have left him, is never listed', async () => {
  await lista.guardar(lista.nuevo({ nombre: ' ' }))
  expect(lista.todos).toEqual([])
})

// Found by contacto, which goes along as search text, and without its accent or capital: 'rios'
// meets 'Beto Ríos'.
test('who knows only whom he talks to there finds his supplier', async () => {
  await lista.guardar(lista.nuevo({ nombre: 'NORTE', contacto: 'Beto Ríos' }))
  await lista.guardar(lista.nuevo({ nombre: 'SUR' }))
  expect(prepararOpciones(lista.opcionesCon())('rios')).toMatchObject([{ etiqueta: 'NORTE' }])
})

test('one who is hidden is offered no more, comes back, and is gone once he is deleted', async () => {
  const { idUuid } = await lista.guardar(lista.nuevo({ nombre: 'NORTE' }))
  // Read anew at each step, since hiding and restoring replace the record.
  const ahora = () => lista.porUuid(idUuid)!
  const pulsar = (acciones: readonly AccionEncabezado[], etiqueta: string) =>
    acciones.find(accion => accion.etiqueta === etiqueta)!.alPresionar!()
  await pulsar(depuradorProveedores.botones(ahora()), 'Ocultar')
  expect([ahora().oculto, lista.activos]).toEqual([true, []])
  // A paper that names him goes on showing it.
  expect([lista.opcionesCon(''), lista.opcionesCon(ahora().idUuid)]).toMatchObject([
    [],
    [{ etiqueta: ahora().nombre, detalle: 'Oculto' }],
  ])
  // A hidden supplier is restored from the menu, while hiding and deleting are among the buttons.
  await pulsar(depuradorProveedores.menu(ahora()), 'Restaurar')
  expect(lista.activos).toEqual([ahora()])
  await pulsar(depuradorProveedores.botones(ahora()), 'Eliminar permanente')
  expect(lista.todos).toEqual([])
})

test('one whose containers are still here, or who has ours, stays', async () => {
  // Stands in for the modules with each one active, so containers count here.
  registrar('ServicioModulos', { activo: () => true } as never)
  const norte = await lista.guardar(lista.nuevo({ nombre: 'NORTE' }))
  // The container needs its row for its name, REJA, to appear in the refusal; the movement below
  // supplies the 3.
  await exigirBase().ejecutar(
    "INSERT INTO sync_hecho (tabla, id, json, updatedAt) VALUES ('envases_retornables', 'e', '{\"nombre\":\"REJA\"}', '')",
  )
  await exigirBase().ejecutar(
    `INSERT INTO movimientos_envases (id, id_sucursal, id_envase, id_proveedor, tipo, cantidad, fecha_movimiento, updated_at)
     VALUES ('m', 's', 'e', '${norte.idUuid}', 'prestamo', 3, '', '')`,
  )
  // The check comes before any deletion, so the supplier must still be listed.
  await expect(lista.borrar([norte])).rejects.toThrow('NORTE aún tiene envases (REJA: 3)')
  expect(lista.todos).toHaveLength(1)
})

test('whoever has no right to suppliers hides and deletes none, nor what is owed to them', async () => {
  const { idUuid } = await lista.guardar(lista.nuevo({ nombre: 'NORTE' }))
  const intentar = async (etiqueta: string, ...respuestas: Parameters<typeof responder>) => {
    const botones = depuradorProveedores.botones(lista.porUuid(idUuid)!)
    // Left running, because the action waits for the dialogs that responder answers next.
    void botones.find(boton => boton.etiqueta === etiqueta)!.alPresionar!()
    await responder(...respuestas)
  }
  // After the supplier was saved as administrator: from here on the seller's rights hold.
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol('VENDEDOR'))
  await intentar('Ocultar', ['autorizacion', false])
  await intentar('Eliminar permanente', ['autorizacion', false])
  // An empty object in place of the permit, just to bring the balance to -300.
  await pagarProveedor(lista.porUuid(idUuid)!, { monto: 300, fuente: 'BANCO' }, {} as never)
  // With a balance there is one more question before the authorization. It is accepted here, so
  // that the refusal comes from the missing right.
  await intentar('Eliminar permanente', ['app-modal-pantalla-completa', true], ['autorizacion', false])
  expect(lista.activos).toMatchObject([{ nombre: 'NORTE', deuda: -300 }])
})
