import type { Cliente } from '#business/customer/Cliente'
import { sinAcentos } from '#ui/text/sinAcentos'
import { obtenerServicioClientes } from './ServicioClientes'

const textos = new WeakMap<Cliente, string>()

/** Alias, name, legal name, telephone and number in the form that a search compares. */
function textoDe(cliente: Cliente): string {
  const conocido = textos.get(cliente)
  if (conocido !== undefined) return conocido
  const { aliasCliente, nombreCliente, nombreFacturacion, telefonoCliente, idCliente } = cliente
  const texto = sinAcentos(
    `${aliasCliente} ${nombreCliente} ${nombreFacturacion} ${telefonoCliente} ${idCliente}`,
  )
  textos.set(cliente, texto)
  return texto
}

/** Thousands of texts are made ready before the first key, and not with it. */
export const prepararBusqueda = (clientes: readonly Cliente[]) => clientes.forEach(textoDe)

/** Those that hold all the words, in their order; all of them without any. */
export function filtrarClientes(
  clientes: readonly Cliente[],
  consulta: string,
  limite = Number.POSITIVE_INFINITY,
): readonly Cliente[] {
  const palabras = sinAcentos(consulta).split(/\s+/).filter(Boolean)
  if (palabras.length === 0) return clientes
  const hallados: Cliente[] = []
  for (const cliente of clientes) {
    const texto = textoDe(cliente)
    if (palabras.every(palabra => texto.includes(palabra))) hallados.push(cliente)
    if (hallados.length === limite) break
  }
  return hallados
}

/** The first customers that fit what is typed into a document. */
export const buscarClientes = (consulta: string, limite = 6): readonly Cliente[] =>
  consulta.trim() ? filtrarClientes(obtenerServicioClientes().paraElegir, consulta, limite) : []
