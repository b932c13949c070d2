import type { Lugar } from '#nav/routes/lugares'

// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/menu-principal-clientes', titulo: 'Clientes', pagina: () => import('#features/customers/menu/PantallaMenuClientes'), icono: 'groups_rounded', modulo: 'clientes', claves: 'mod.clientes pag.clientes.listar', mosaico: { orden: 1 }, busqueda: { titulo: 'Menú de clientes', seccion: 'Clientes', palabras: 'clientes menu opciones directorio' } },
  { ruta: '/listar-clientes', titulo: 'Listar clientes', pagina: () => import('#features/customers/list/PantallaListarClientes'), icono: 'groups_rounded', modulo: 'clientes', claves: 'mod.clientes pag.clientes.listar', atajo: { tecla: 'F6', etiqueta: 'Clientes' }, busqueda: { titulo: 'Ver clientes guardados', seccion: 'Clientes', palabras: 'listar expediente crm actualizar editar modificar cartera deudores credito' } },
  { ruta: '/agregar-cliente', titulo: 'Agregar cliente', pagina: () => import('#features/customers/editor/PantallaCliente'), icono: 'person_add_outlined', modulo: 'clientes', claves: 'mod.clientes pag.clientes.listar', busqueda: { seccion: 'Clientes', palabras: 'nuevo alta registrar comprador' } },
  { ruta: '/importar-clientes', titulo: 'Importar clientes', pagina: () => import('#features/customers/import/PantallaImportarClientes'), icono: 'table_view_outlined', modulo: 'clientes', claves: 'mod.clientes pag.clientes.listar', busqueda: { titulo: 'Importar clientes desde Excel', seccion: 'Clientes', palabras: 'subir lista directorio xlsx csv contactos' } },
  { ruta: '/actualizar-cliente', titulo: 'Actualizar cliente', pagina: () => import('#features/customers/editor/PantallaCliente'), modulo: 'clientes' },
  { ruta: '/eliminar-cliente', titulo: 'Eliminar cliente', pagina: () => import('#features/customers/clean-up/PantallaEliminarClientes'), icono: 'delete_sweep_outlined', modulo: 'clientes', claves: 'acc.clientes.eliminar', busqueda: { seccion: 'Clientes', palabras: 'borrar quitar baja' } },
  { ruta: '/saldo-favor-cliente', titulo: 'Saldo a favor', pagina: () => import('#features/accounts/credit-balance/PantallaSaldoFavor'), icono: 'account_balance_wallet_outlined', modulo: 'clientes', claves: 'mod.clientes pag.clientes.listar', busqueda: { titulo: 'Saldo a favor de clientes', seccion: 'Clientes', palabras: 'anticipo monedero devolver cambio pendiente' } },
]
