import type { Cliente } from '#business/customer/Cliente'
import { leerRfc } from '#ui/fields/leerRfc'
import { llamadosPrimero, prepararBusqueda, textoBuscable } from '#ui/lists/textoBuscable'
import { obtenerServicioClientes } from './ServicioClientes'

const textos = new WeakMap<Cliente, string>()

/** Alias, name, legal name, telephone and number in the form that a search compares. */
function textoDe(cliente: Cliente): string {
  const conocido = textos.get(cliente)
  if (conocido !== undefined) return conocido
  const { aliasCliente, nombreCliente, nombreFacturacion, telefonoCliente, idCliente } = cliente
  const texto = textoBuscable([
    aliasCliente,
    nombreCliente,
    nombreFacturacion,
    telefonoCliente,
    String(idCliente),
  ])
  textos.set(cliente, texto)
  return texto
}

/** Thousands of texts are made ready before the first key, and not with it. */
export const alistarTextos = (clientes: readonly Cliente[]) => clientes.forEach(textoDe)

/** The name under which he is listed. */
const nombreDe = (cliente: Cliente) => textoDe(cliente).split('\n', 1)[0] ?? ''

/** No name has figures right behind its letters: that is how an RFC begins, which whoever wants an invoice hands over. */
const RFC_EMPEZADO = /^[A-ZÑ&]{3,4}\d/

/**
 * Those that hold all the words, in their order, but whoever is called so first: by the name that one sees, before a legal name
 * that begins alike. All of them without any.
 */
export function filtrarClientes(clientes: readonly Cliente[], consulta: string): readonly Cliente[] {
  const coincide = prepararBusqueda(consulta)
  if (!coincide) return clientes
  const rfc = leerRfc(consulta)
  const conRfc = RFC_EMPEZADO.test(rfc)
  const hallados = clientes.filter(
    cliente => coincide(textoDe(cliente)) || (conRfc && leerRfc(cliente.rfcCliente).startsWith(rfc)),
  )
  return llamadosPrimero(llamadosPrimero(hallados, consulta, nombreDe), consulta, textoDe)
}

/** The first customers that fit what is typed into a document; before that those who were chosen last. */
export function buscarClientes(consulta: string): readonly Cliente[] {
  const { ultimos, paraElegir } = obtenerServicioClientes()
  return (consulta.trim() ? filtrarClientes(paraElegir, consulta) : ultimos).slice(0, 6)
}
