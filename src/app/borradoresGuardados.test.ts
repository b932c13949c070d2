/*
 * Plays through a power cut between saving a form and removing its draft, for five kinds of
 * record. Each case opens a form, fills it and saves it while the draft is kept from being
 * removed, then opens a second form that finds that draft. The record must exist once and the
 * stock must not move again. The database and the lists are set up anew before each case.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import type { Articulo } from '#business/article/Articulo'
import type { Proveedor } from '#business/supplier/Proveedor'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { EditorArticulo } from '#features/catalogue/editor/EditorArticulo'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { ControladorEditorCliente } from '#features/customers/editor/ControladorEditorCliente'
import { ListaClientes } from '#features/customers/ListaClientes'
import { nuevoFormularioProveedor } from '#features/suppliers/form/nuevoFormularioProveedor'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { ControladorIngreso } from '#features/warehouse/receipts/ControladorIngreso'
import { obtenerIngresos } from '#features/warehouse/receipts/ServicioIngresos'
import { ControladorNuevaDevolucion } from '#features/warehouse/returns/ControladorNuevaDevolucion'
import { obtenerDevoluciones } from '#features/warehouse/returns/ServicioDevoluciones'
import { RolActual } from '#nav/access/RolActual'
import { plataforma } from '#platform/Plataforma'
import { buscar, registrar } from '#registry'
import type { Formulario } from '#ui/forms/Formulario'

let clavo: Articulo
let norte: Proveedor
beforeEach(async () => {
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('PreferenciasApp', { permitirStockNegativo: false } as never)
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  registrar('ListaClientes', new ListaClientes())
  // The product below is created only after the list has finished loading.
  await registrar('ListaArticulos', new ListaArticulos()).carga
  // Starts with 9 in stock, the base that the receipt and the return change.
  clavo = await obtenerServicioArticulos().crearArticuloLocal(
    { nombre: 'CLAVO', precioVenta: 5 },
    { deltaStock: 9 },
  )
  norte = await proveedores.guardar(proveedores.nuevo({ nombre: 'NORTE' }))
})

/**
 * Goes through cambiar for each field, as an edit would, instead of writing into the data.
 */
const llenar = <D extends object>(f: Formulario<D>, datos: Partial<D>) => {
  for (const [campo, valor] of Object.entries(datos)) f.cambiar(campo as keyof D, valor as never)
}

/** Those whose draft goes, and a supplier: his debt is written after him, so he is saved again, as the same. */
it.each([
  [
    'receipt',
    () => new ControladorIngreso().f,
    (f: Formulario<object>) => {
      // A second controller builds the line for 3 pieces, and its lines are then copied into the
      // form under test.
      const c = new ControladorIngreso()
      c.renglones.agregar(clavo, 3)
      llenar(f, { proveedor: norte.idUuid, lineas: c.f.datos.lineas })
    },
    () => obtenerIngresos().ingresos.todos,
    false,
  ],
  [
    'return',
    () => new ControladorNuevaDevolucion().f,
    (f: Formulario<object>) =>
      llenar(f, {
        proveedor: norte.idUuid,
        lineas: [{ clave: 'a', articulo: clavo.idUuid, cantidad: 2, series: [] }],
      }),
    () => obtenerDevoluciones().todas,
    false,
  ],
  [
    'product',
    () => new EditorArticulo().formulario,
    (f: Formulario<object>) => llenar(f, { nombre: 'TUERCA', precio: '2', existencia: '7' }),
    () => buscar('ListaArticulos').todos.filter(({ nombre }) => nombre === 'TUERCA'),
    false,
  ],
  [
    'customer',
    async () => {
      const editor = new ControladorEditorCliente()
      // The form isn't there as soon as the editor is made, so the case waits until it appears.
      return vi.waitUntil(() => editor.formulario)
    },
    (f: Formulario<object>) => llenar(f, { alias: 'LUPE' }),
    () => buscar('ListaClientes').todos,
    false,
  ],
  [
    'supplier',
    () => nuevoFormularioProveedor(),
    (f: Formulario<object>) => llenar(f, { nombre: 'SUR', deuda: '80' }),
    () => buscar('ListaProveedores').todos.filter(({ nombre }) => nombre === 'SUR'),
    true,
  ],
])(
  'a %s that was saved when the power went out is there once, whoever finds its draft',
  async (_, abrir, escribir, guardados, sigue) => {
    const antes = (await abrir()) as unknown as Formulario<object>
    // Both forms use the same key, which is how the second one comes upon the draft of the first.
    // The function returned lets go of it.
    const soltar = antes.recordar('borrador')
    escribir(antes)
    // This is the power cut: the removal seems to succeed but does nothing, so the draft outlives
    // the saved record.
    const quitar = vi.spyOn(plataforma().preferencias, 'quitar').mockResolvedValue()
    expect(await antes.guardar()).toBeDefined()
    soltar()
    // From here on removing works again, as it would after a restart.
    quitar.mockRestore()
    // Taken after the first save. If the receipt of 3 were applied a second time, the comparison
    // at the end would show it.
    const existencias = buscar('ListaArticulos').todos.map(({ stock }) => stock)

    const despues = (await abrir()) as unknown as Formulario<object>
    despues.recordar('borrador')
    // The check of the found draft runs on its own; until it ends, tocado says nothing reliable.
    await despues.revision
    // False for the four whose draft is recognised as saved and dropped. The supplier's form stays
    // touched and is saved again below.
    expect(despues.tocado).toBe(sigue)
    if (sigue) await despues.guardar()
    // For the supplier this proves that the second save wrote over the same SUR and didn't add
    // another.
    expect(guardados()).toHaveLength(1)
    expect(buscar('ListaArticulos').todos.map(({ stock }) => stock)).toEqual(existencias)
  },
)
