/*
 * Builds the supplier list with its search texts, orders and debt filters, and sets the starting
 * filter before handing it over. The three filters with a test split on the sign of `deuda`: 120
 * passes "conDeuda", 0 "sinDeuda" and -50 "aFavor".
 */
import type { Proveedor } from '#business/supplier/Proveedor'
import { buscar } from '#registry'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'

/** `filtro` is the one that it begins with. */
export function nuevaListaProveedores(filtro = '') {
  const lista = new ListaFiltrada<Proveedor>({
    // Being a function, it looks the list up in the registry at each call, not once while this
    // object is built.
    fuente: () => buscar('ListaProveedores'),
    texto: p => [p.nombre, p.telefono, p.contacto, p.rfc, p.direccion],
    oculto: ({ oculto }) => oculto,
    ordenes: {
      nombre: { etiqueta: 'Nombre', por: ({ nombre }) => nombre },
      deuda: { etiqueta: 'Mayor deuda', por: ({ deuda }) => deuda, descendente: true },
    },
    filtros: [
      { clave: 'todos', grupo: 'deuda', etiqueta: 'Todos' },
      {
        clave: 'conDeuda',
        grupo: 'deuda',
        etiqueta: 'Con deuda',
        sinNada: 'No le debes a ningún proveedor',
        pasa: ({ deuda }) => deuda > 0,
      },
      { clave: 'sinDeuda', grupo: 'deuda', etiqueta: 'Sin deuda', pasa: ({ deuda }) => deuda === 0 },
      { clave: 'aFavor', grupo: 'deuda', etiqueta: 'Te deben', pasa: ({ deuda }) => deuda < 0 },
    ],
    recuerda: 'proveedores',
  })
  lista.empezarCon(filtro)
  return lista
}
