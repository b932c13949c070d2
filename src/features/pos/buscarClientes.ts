/*
 * Finds customers for the till by the words typed, each of which may stand anywhere in their names
 * or telephone. The text to compare is made once per customer object and kept beside it.
 */
import { buscarOpcional } from '#app/registry'
import { normalizarTexto } from '#features/catalogue/textosBusqueda'
import { type Cliente, estaOculto } from '#features/customers/Cliente'
import type {} from '#features/customers/ListaClientes'

/**
 * Kept by object and not by id: a customer who arrives as a new object gets a new text, and the
 * old one goes with the old object.
 */
const textos = new WeakMap<Cliente, string>()

/** Alias, name, legal name and telephone in the form that a search compares. */
function textoDe(cliente: Cliente): string {
  const conocido = textos.get(cliente)
  if (conocido !== undefined) return conocido
  const { aliasCliente, nombreCliente, nombreFacturacion, telefonoCliente } = cliente
  const texto = normalizarTexto([aliasCliente, nombreCliente, nombreFacturacion, telefonoCliente].join(' '))
  textos.set(cliente, texto)
  return texto
}

/** The first customers that hold all the words. */
export function buscarClientes(consulta: string, limite = 6): Cliente[] {
  const palabras = normalizarTexto(consulta).split(/\s+/).filter(Boolean)
  const hallados: Cliente[] = []
  if (palabras.length === 0) return hallados
  for (const cliente of buscarOpcional('ListaClientes')?.todos ?? []) {
    const texto = textoDe(cliente)
    if (!estaOculto(cliente) && palabras.every(palabra => texto.includes(palabra))) hallados.push(cliente)
    if (hallados.length === limite) break
  }
  return hallados
}
