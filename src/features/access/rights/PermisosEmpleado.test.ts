/*
 * Checks who can put rights on an employee's record and how a list of keys reads in words. Both
 * tests open a test database and register the session first. One stores a real grant and then
 * brings rows written by a cashier down to the device; the other names an employee and turns keys
 * into a sentence.
 */
import { expect, it } from 'vitest'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { Almacen } from '#cloud/Almacen'
import { subir, vivas } from '#cloud/filas'
import { nuevoUuid } from '#data/database/ids'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { permisosDeEmpleados } from './PermisosEmpleado'
import { textoPermisos } from './textoPermisos'

it('a cashier grants herself nothing by a record that the cloud takes from everybody', async () => {
  await abrirBaseDePrueba({ empresa: 'tienda' })
  registrar('EstadoSesion', new EstadoSesion())
  // conceder throws unless the role holds acc.usuarios.admin, so this has to come before the grant
  // below.
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  const [cris, otra] = [nuevoUuid(), nuevoUuid()]
  const registros = permisosDeEmpleados()
  await registros.conceder(cris, ['pag.ventas.crear'])

  const almacen = new Almacen()
  almacen.hacer("INSERT INTO negocios (id, nombre) VALUES ('tienda', 'Tienda')")
  const suyos = { id_empleado: cris, permisos: ['acc.usuarios.admin'] }
  const falsas = [
    { id: otra, clave: `permisos_empleado.${otra}` },
    { id: otra, clave: `permisos_empleado.${cris}.${otra}` },
    { id: cris, clave: `permisos_empleado.${cris}` },
  ]
  // Each row fails the list's es check for its own reason: the first key names otra while its
  // value names cris, the second has a tail after the id, and the third has the id of the employee
  // himself.
  for (const { id, clave } of falsas) {
    subir(almacen, 'tienda', 'cajero', [{ tabla: 'configuracion', id, campos: { clave, valor: suyos } }])
    for (const fila of vivas(almacen, 'tienda', 'configuracion'))
      await guardarEnEquipo(tx =>
        tx.guardar('sync_hecho', {
          tabla: 'configuracion',
          id: String(fila.id),
          json: JSON.stringify(fila),
          updatedAt: '',
        }),
      )
  }
  // Three uploads with two ids leave two live rows: the cloud did take them, and it is the list
  // that ignores them.
  expect(vivas(almacen, 'tienda', 'configuracion')).toHaveLength(2)
  expect(registros.todos.map(({ permisos }) => permisos)).toEqual([['pag.ventas.crear']])
})

// mod.ventas adds no words, the two price keys share one title, and acc.nueva is only counted.
it('the owner reads in words whom somebody would let do what', async () => {
  await abrirBaseDePrueba({ empresa: 'tienda' })
  registrar('EstadoSesion', new EstadoSesion())
  const cris = nuevoUuid()
  await obtenerListaUsuarios().anotar([
    { usuario: 'cris@x.mx', idCuenta: cris, nombre: 'Cris', activo: true },
  ])
  const claves = ['mod.ventas', 'pag.ventas.crear', 'acc.ventas.descuento']
  expect(await textoPermisos(cris, claves)).toBe('Cris: Vender y cobrar en la caja, Dar descuentos')
  const delicadas = ['acc.ventas.precio_bajo_catalogo', 'acc.ventas.auth_precio_por_mensaje', 'acc.nueva']
  expect(await textoPermisos(cris, delicadas)).toBe(
    'Cris: Precio bajo lista / mayoreo, 1 permiso que esta versión no conoce',
  )
})
