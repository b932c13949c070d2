/*
 * Turns a name into rows for the customers, suppliers and products that carry it. nombreEn takes
 * out the words that only lead up to a name, and comandosNombre gives what is left to three
 * searches, whose rows are joined in a fixed order. Each search answers with nothing until its
 * list is loaded and a check on a route is passed. comandosNombre doesn't call nombreEn, so the
 * caller has to do that first.
 */
import { nombreVisible } from '#business/customer/textosCliente'
import { obtenerIndiceBusqueda } from '#features/catalogue/search/puertas'
import { filtrarClientes } from '#features/customers/buscarClientes'
import { obtenerServicioClientes } from '#features/customers/ServicioClientes'
import { paginaLista, rutaPermitidaPorGuardas, seLeOfrece } from '#nav/routes/lugares'
import { buscarOpcional } from '#registry'
import { prepararBusqueda, textoBuscable } from '#ui/lists/textoBuscable'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { formatearDinero } from '#ui/text/formato'
import { comandoDeArticulo } from './comandosCodigo'
import type { ComandoPaleta } from './comandosPaleta'
import { partir, sonido } from './palabras'

/** With fewer letters most names are still on their way. */
const MINIMO = 3
/**
 * The limit holds for customers and for suppliers apart: with four products, ten rows at most come
 * back.
 */
const PERSONAS = 3
const ARTICULOS = 4

/** "precio del aceite" and "teléfono de doña Lupe" are after the aceite and Lupe. */
const RODEOS = new Set(
  partir(
    'a abono abrir al articulo articulos buscar cliente clienta clientes como costo cuanta cuantas cuanto cuantos cuenta cuesta datos de debe del direccion don doña donde el en esta existencia hay la las los me mi nombre numero pago para precio precios producto productos proveedor que queda quedan quiero señor señora stock telefono tengo tiene un una vale ver',
  ).map(sonido),
)

/** The name in a text, as somebody would type it into the list itself. */
export const nombreEn = (texto: string): string =>
  texto
    .split(/\s+/)
    .filter(palabra => !RODEOS.has(sonido(partir(palabra).join(''))))
    .join(' ')
    .trim()

function clientes(nombre: string): ComandoPaleta[] {
  if (!buscarOpcional('ListaClientes')?.cargada || !seLeOfrece('/listar-clientes')) return []
  // Chosen once for all the rows: '/crm-expediente' where that page is listed, otherwise
  // '/actualizar-cliente'.
  const ruta = paginaLista('/crm-expediente') ? '/crm-expediente' : '/actualizar-cliente'
  // A customer with no phone or a debt of 0 leaves an empty or false part, which filter(Boolean)
  // drops, so that no stray " · " is shown.
  return filtrarClientes(obtenerServicioClientes().paraElegir, nombre)
    .slice(0, PERSONAS)
    .map(cliente => ({
      titulo: nombreVisible(cliente),
      seccion: [
        'Cliente',
        cliente.telefonoCliente,
        cliente.deudaCliente > 0 && `Debe ${formatearDinero(cliente.deudaCliente)}`,
      ]
        .filter(Boolean)
        .join(' · '),
      palabrasClave: '',
      icono: 'person_outline',
      accion: () => abrirRegistro(ruta, cliente),
    }))
}

function proveedores(nombre: string): ComandoPaleta[] {
  const lista = buscarOpcional('ListaProveedores')
  // The matcher is made here because inside the filter `nombre` is the supplier's own and hides
  // the one that was typed. When the text gives no matcher, no supplier is offered.
  const coincide = prepararBusqueda(nombre)
  if (!lista?.cargada || !coincide || !seLeOfrece('/actualizar-proveedor')) return []
  return lista.todos
    .filter(
      ({ oculto, nombre, telefono, contacto }) =>
        !oculto && coincide(textoBuscable([nombre, telefono, contacto])),
    )
    .slice(0, PERSONAS)
    .map(proveedor => ({
      titulo: proveedor.nombre,
      seccion: [
        'Proveedor',
        proveedor.telefono,
        proveedor.deuda > 0 && `Le debes ${formatearDinero(proveedor.deuda)}`,
      ]
        .filter(Boolean)
        .join(' · '),
      palabrasClave: '',
      icono: 'local_shipping_outlined',
      accion: () => abrirRegistro('/actualizar-proveedor', proveedor),
    }))
}

function articulos(nombre: string): ComandoPaleta[] {
  const lista = buscarOpcional('ListaArticulos')
  if (!lista?.cargada || !rutaPermitidaPorGuardas('/detalle-articulo')) return []
  const indice = obtenerIndiceBusqueda()
  // An index that can't answer at once leaves the products out of this result; nothing here waits
  // for it.
  if (!indice.respondeYa(lista.todos)) return []
  const { articulos, como } = indice.buscar(lista.todos, nombre)
  // What is only like it would push away the places that are meant.
  if (como !== 'palabras') return []
  return articulos.slice(0, ARTICULOS).map(comandoDeArticulo)
}

/** People and products that are called so. */
export function comandosNombre(nombre: string): ComandoPaleta[] {
  // A question without a name ends here too: "precio de la" loses all its words in nombreEn and
  // arrives empty.
  if (nombre.length < MINIMO) return []
  return [...clientes(nombre), ...proveedores(nombre), ...articulos(nombre)]
}
