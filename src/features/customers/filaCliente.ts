import { CAMPOS, type Cliente, leerCliente } from '#business/customer/Cliente'
import { asignarNumero, uuidONulo } from '#data/database/ids'

type Fila = Record<string, unknown>

const columnas = Object.entries(CAMPOS).flatMap(([campo, { columna }]) =>
  columna ? [{ campo: campo as keyof Cliente, columna }] : [],
)

/** The columns of the cloud table "clientes". What a customer owes is none: the cloud works it out. */
export const clienteAFila = (cliente: Cliente): Fila => ({
  ...Object.fromEntries(columnas.map(({ campo, columna }) => [columna, cliente[campo]])),
  // No row is without a name.
  nombre: cliente.nombreCliente.trim() || cliente.aliasCliente.trim(),
  borrado_en: cliente.borradoEn || null,
})

/** From a row of the cloud. What such a row can't carry stays as `guardado` has it. */
export function leerClienteFila(fila: Fila, guardado = leerCliente({})): Cliente {
  const idUuid = uuidONulo(fila.id) ?? ''
  const presentes = columnas.filter(({ columna }) => fila[columna] !== undefined)
  return {
    ...guardado,
    ...Object.fromEntries(
      presentes.map(({ campo, columna }) => [campo, CAMPOS[campo].leer(fila[columna], fila)]),
    ),
    idUuid,
    idCliente: asignarNumero('cliente', idUuid),
    soloEnEquipo: false,
  }
}
