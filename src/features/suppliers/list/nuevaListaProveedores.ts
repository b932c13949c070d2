import type { Proveedor } from '#business/supplier/Proveedor'
import { buscar } from '#registry'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'

export const nuevaListaProveedores = () =>
  new ListaFiltrada<Proveedor>({
    fuente: () => buscar('ListaProveedores'),
    texto: p => [p.nombre, p.telefono, p.contacto, p.rfc, p.direccion],
    oculto: ({ oculto }) => oculto,
    ordenes: {
      nombre: { etiqueta: 'Nombre', por: ({ nombre }) => nombre },
      deuda: { etiqueta: 'Mayor deuda', por: ({ deuda }) => deuda, descendente: true },
    },
    filtros: [
      { clave: 'todos', grupo: 'deuda', etiqueta: 'Todos' },
      { clave: 'conDeuda', grupo: 'deuda', etiqueta: 'Con deuda', pasa: ({ deuda }) => deuda > 0 },
      { clave: 'sinDeuda', grupo: 'deuda', etiqueta: 'Sin deuda', pasa: ({ deuda }) => deuda === 0 },
      { clave: 'aFavor', grupo: 'deuda', etiqueta: 'Te deben', pasa: ({ deuda }) => deuda < 0 },
    ],
    recuerda: 'proveedores',
  })
