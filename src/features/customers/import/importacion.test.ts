/*
 * Follows customer lists from the cells of a table to the saved records and back. Rows are read
 * and checked first, then matched with known customers by telephone, RFC or name, saved in
 * portions, and taken back through the journal of the last import. The tests share the list and
 * the service, which are made anew before each one; the counts below hold because that list starts
 * empty.
 */
import { beforeEach, expect, it } from 'vitest'
import type { Cliente } from '#business/customer/Cliente'
import { SIN_PERFIL } from '#business/customer/PerfilTallerCliente'
import { reporteDeLista } from '#business/paper/reporteDeLista'
import { leerEstadoCuenta } from '#data/ledger/leerLibro'
import { registrarOperacion } from '#data/sync/operaciones'
import { abrirBaseDePrueba, filaCargo } from '#data/sync/pruebas'
import { archivoReporte } from '#features/documents/exportarReporte'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { Progreso } from '#ui/dialogs/Progreso'
import { leerTabla } from '#ui/files/leerTabla'
import { datosDeCliente, revisarEditorCliente } from '../editor/datosEditor'
import { ListaClientes } from '../ListaClientes'
import { exportacionClientes } from '../list/exportacionClientes'
import { ServicioClientes } from '../ServicioClientes'
import { ImportacionClientes } from './importacionClientes'
import { leerFilasClientes } from './leerClientes'

let lista: ListaClientes
let servicio: ServicioClientes

// The role comes before the services, and the list has to be loaded before a test looks at it. The
// import finds the list through the registry, so it must be registered and not just created.
beforeEach(async () => {
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol('ADMINISTRADOR'))
  lista = registrar('ListaClientes', new ListaClientes())
  servicio = registrar('ServicioClientes', new ServicioClientes())
  await lista.carga
})

const progreso = () => new Progreso('')

/**
 * The cells of the rows below follow this order; a shorter row leaves the last columns out.
 */
const ENCABEZADO = ['Razón Social', 'Tel', 'RFC', 'Notas', 'Límite de crédito']
const leer = (...filas: string[][]) => leerFilasClientes([ENCABEZADO, ...filas])

it.each([
  [['', '2221234567'], 'Falta el nombre'],
  [['ANA', '222123'], 'El teléfono debe tener 10 dígitos'],
  [['ANA', '', 'AAA0101'], 'El RFC no es válido'],
  [['ANA', '', '', '', 'Ninguno'], 'Límite de crédito: «Ninguno» no es un número'],
  [['=1+1'], 'La celda empieza con = + - o @ (pega solo el valor)'],
])('leaves %j out and says why', async (fila, mensaje) => {
  // Rows are counted as the spreadsheet shows them: the headings are row 1, so the first customer
  // is row 2.
  expect(await leer(fila)).toMatchObject({ filas: [], errores: [{ fila: 2, mensaje }] })
})

it('reads telephones as people write them, each once', async () => {
  // Ana's number loses its country code and Beto's its brackets, which leaves the same ten digits,
  // so the later row is refused. A dash, "N/D", "0" and "Sin RFC" count as empty cells.
  const { filas, errores, columnasSinUso } = await leer(
    ['Ana', '+52 222 123 4567', '', 'paga el sábado', '$1,500.00'],
    ['Beto', '(222) 123-4567'],
    ['Caro', '-', 'N/D'],
    ['Delia', '0', 'Sin RFC'],
  )
  expect(filas).toEqual([
    { nombreCliente: 'ANA', telefonoCliente: '2221234567', creditoCliente: 1500 },
    { nombreCliente: 'CARO' },
    { nombreCliente: 'DELIA' },
  ])
  expect(errores).toEqual([{ fila: 3, mensaje: 'Teléfono repetido en el archivo: ya está en la fila 2' }])
  expect(columnasSinUso).toEqual(['Notas'])
})

it('an alias alone renames nobody who is known by his telephone', async () => {
  await servicio.importarClientes(
    [{ visto: undefined, datos: { nombreCliente: 'ALBERTO RUIZ', telefonoCliente: '2220000000' } }],
    async () => {},
  )
  // The row has no name, so the alias is read as both. The telephone finds Alberto, and a name
  // equal to the alias of its row doesn't replace the one he has.
  const { filas } = await leerFilasClientes([
    ['Nombre', 'Alias', 'Tel'],
    ['', 'Don Beto', '2220000000'],
  ])
  await new ImportacionClientes().importar(filas, progreso())
  expect(lista.todos).toMatchObject([{ nombreCliente: 'ALBERTO RUIZ', aliasCliente: 'DON BETO' }])
})

it('takes the alias for a name where somebody has no other', async () => {
  const mary = { nombreCliente: 'DOÑA MARY', aliasCliente: 'DOÑA MARY' }
  const conNombre = [
    ['Nombre', 'Alias'],
    ['', 'Doña Mary'],
  ]
  // Nor need the file have a column for it.
  for (const tabla of [conNombre, [['Alias'], ['Doña Mary']]])
    expect((await leerFilasClientes(tabla)).filas).toMatchObject([mary])
})

it('gives a postal code its zero back that the spreadsheet took for a number', async () => {
  const tabla = [
    ['Nombre', 'C.P.', 'R.F.C.'],
    ['Ana', '3100', 'AAA010101AAA'],
    ['Beto', '310'],
  ]
  // Four digits get a zero in front, 3100 becoming 03100; three are too few to mend, so Beto's row
  // is an error.
  expect(await leerFilasClientes(tabla)).toMatchObject({
    filas: [{ nombreCliente: 'ANA', codigoPostalFiscal: '03100', rfcCliente: 'AAA010101AAA' }],
    errores: [{ fila: 3 }],
  })
})

/** What is known of everybody, without the time of the last change. */
const todos = () => lista.todos.map(({ lastUpdate, ...cliente }: Cliente) => cliente)

it('brings two thousand in; what the file doesn’t say stays, and taking it back restores everything', async () => {
  // Her telephone is the one that row 0 of the file gets below, 222 and seven zeros, so she is the
  // one customer who is updated.
  const ana = await servicio.crearClienteLocal({
    aliasCliente: 'ANITA',
    nombreCliente: 'ANA',
    telefonoCliente: '2220000000',
    direccionCliente: 'CALLE 5',
    creditoCliente: 900,
  })
  // The debt comes from an operation of its own, so taking the import back must not touch it.
  await registrarOperacion({
    tipo: 'venta.abono',
    descripcion: 'Deuda',
    filas: [filaCargo(ana.idUuid, 150)],
  })
  const antes = todos()
  const filas = Array.from({ length: 2000 }, (_, i) => [`Cliente ${i}`, `222${String(i).padStart(7, '0')}`])
  const importacion = new ImportacionClientes()
  // As spreadsheets end: nothing, and a total.
  const resultado = await importacion.importar((await leer(...filas, [], ['Total'])).filas, progreso())
  expect(resultado).toMatchObject({ creados: 1999, actualizados: 1 })
  expect(lista.todos).toHaveLength(2000)
  // The rows have just a name and a telephone: alias, address and credit limit have to stay.
  expect(lista.porUuid(ana.idUuid)).toMatchObject({
    nombreCliente: 'CLIENTE 0',
    aliasCliente: 'ANITA',
    direccionCliente: 'CALLE 5',
    creditoCliente: 900,
    deudaCliente: 150,
  })

  expect(importacion.hayUltima).toBe(true)
  // The 1999 who were created go, and Ana gets her old name back: 2000 in all.
  expect(await importacion.deshacerUltima(progreso())).toBe(2000)
  expect(todos()).toEqual(antes)
  // The charge itself is still in her account, not just the sum.
  expect(await leerEstadoCuenta('cliente', ana.idCliente)).toHaveLength(1)
  expect(importacion.hayUltima).toBe(false)
})

it('keeps what happened since: whoever owes stays hidden, a change by hand stays', async () => {
  await servicio.crearClienteLocal({ nombreCliente: 'ANA', telefonoCliente: '2220000000' })
  const importacion = new ImportacionClientes()
  await importacion.importar(
    (
      await leer(
        ['Ana Ruiz', '2220000000'],
        ['Beto', '2220000001'],
        ['Carla', '2220000002'],
        ['Dora', '2220000003'],
      )
    ).filas,
    progreso(),
  )
  // Looked up by name at each call, as a record taken earlier would lack the later changes.
  const de = (nombre: string) => lista.todos.find(({ nombreCliente }) => nombreCliente === nombre)!
  await registrarOperacion({
    tipo: 'venta.abono',
    descripcion: 'Fiado',
    filas: [filaCargo(de('BETO').idUuid, 40)],
  })
  // Ana was there before and Carla came with the file; a change by hand since then keeps both out
  // of the undoing.
  await servicio.guardarCliente(de('ANA RUIZ'), { nombreCliente: 'ANA RUIZ LARA' })
  await servicio.guardarCliente(de('CARLA'), { direccionCliente: 'CALLE 5' })
  expect(await importacion.contarUltima()).toBe(
    '1 cliente se elimina en todas las cajas. 1 se oculta, por sus compras o su saldo.',
  )
  // Beto and Dora: nobody's work on the others is told as undone.
  expect(await importacion.deshacerUltima(progreso())).toBe(2)
  // Dora is gone, as nothing refers to her. Beto owes 40, so his record stays, marked as hidden.
  expect(lista.todos).toMatchObject([
    { nombreCliente: 'ANA RUIZ LARA', eliminadoCliente: 'N' },
    { nombreCliente: 'BETO', eliminadoCliente: 'S', deudaCliente: 40 },
    { nombreCliente: 'CARLA', eliminadoCliente: 'N' },
  ])
})

// The xlsx ends with a total in row 3, below the headings and one customer, which is reported and
// left out; the csv gives no such error.
it.each([
  ['xlsx', [{ fila: 3, mensaje: 'Es el total de la lista, no un cliente' }]],
  ['csv', []],
] as const)('reads the list that was exported as %s, and nothing changes', async (forma, avisos) => {
  // The exported list shows her alias as the name. She is known by her telephone, and the import
  // must not write that alias over her real name.
  const lupe = { aliasCliente: 'DOÑA LUPE', nombreCliente: 'GUADALUPE PÉREZ', telefonoCliente: '9511234567' }
  await servicio.crearClienteLocal({ ...lupe, creditoCliente: 1500 })
  const antes = todos()
  const { nombre, bytes } = archivoReporte(reporteDeLista(lista.todos, exportacionClientes), forma)
  const { filas, errores } = await leerFilasClientes(leerTabla(bytes, nombre))
  expect(errores).toEqual(avisos)
  await new ImportacionClientes().importar(filas, progreso())
  expect(todos()).toEqual(antes)
})

it('leaves each his own debt where the telephones of a list have slipped by a row', async () => {
  const telefonos = ['2220000001', '2220000002', '2220000003'] as const
  for (const [i, nombreCliente] of ['ANA', 'BETO', 'CARO'].entries()) {
    const { idUuid } = await servicio.crearClienteLocal({ nombreCliente, telefonoCliente: telefonos[i] })
    // Debts of 100, 200 and 300, so each line below tells whose account it is.
    const filas = [filaCargo(idUuid, 100 * (i + 1))]
    await registrarOperacion({ tipo: 'venta.abono', descripcion: 'Deuda', filas })
  }
  const importacion = new ImportacionClientes()
  // Read through the controller, since the warnings about telephones of others are added there.
  // Each customer becomes name, last digit of the telephone and debt, sorted so that the order of
  // the list doesn't matter.
  const importar = async (...filas: string[][]) => {
    const leida = await importacion.leer([ENCABEZADO, ...filas])
    await importacion.importar(leida.filas, progreso())
    return [
      ...(leida.avisos ?? []),
      ...lista.todos.map(c => `${c.nombreCliente} ${c.telefonoCliente.slice(-1)} ${c.deudaCliente}`).sort(),
    ]
  }
  // Beto's row has Ana's telephone and Caro's has Beto's, yet both names are known, so the name
  // decides and the telephones stay. Delia is nobody's name and has Caro's number: she is added
  // without one, hence the two blanks.
  expect(
    await importar(['Ana', ''], ['Beto', telefonos[0]], ['Caro', telefonos[1]], ['Delia', telefonos[2]]),
  ).toEqual([
    '3 clientes no toman el teléfono o RFC del archivo, como BETO: ya es de ANA.',
    'ANA 1 100',
    'BETO 2 200',
    'CARO 3 300',
    'DELIA  0',
  ])
  // By himself he has another name from now on.
  expect(await importar(['Beto Ruiz', telefonos[1]])).toContain('BETO RUIZ 2 200')
})

it('tells nobody by the RFC that everybody has, and brings nobody in twice', async () => {
  // The shared RFC counts as none. Ana is found again by her telephone, Beto and Caro by their
  // names, as neither has anything else.
  const lectura = await leer(
    ['Ana', '2220000000', 'XAXX010101000'],
    ['Beto', '', 'XAXX010101000'],
    ['Caro', '', ''],
  )
  expect(lectura.errores).toEqual([])
  const importacion = new ImportacionClientes()
  expect(await importacion.importar(lectura.filas, progreso())).toMatchObject({ creados: 3 })
  // The same rows once more: all three are recognised and nothing in them differs.
  expect(await importacion.importar(lectura.filas, progreso())).toEqual({
    creados: 0,
    actualizados: 0,
    iguales: 3,
  })
  expect(lista.todos.map(c => c.nombreCliente).sort()).toEqual(['ANA', 'BETO', 'CARO'])
  // And whoever opens one of them can save him.
  const fallas = lista.todos.map(cliente => revisarEditorCliente(datosDeCliente(cliente, SIN_PERFIL)))
  // Undefined means that the editor finds no fault. The import leaves the billing name empty for
  // the shared RFC, as a name of one's own beside it would be refused here.
  expect(fallas).toEqual([undefined, undefined, undefined])
})
