/*
 * Builds the form for a new or a stored warranty record, checks what is required and saves through
 * the list.
 */
import { Formulario } from '#ui/forms/Formulario'
import { type Garantia, obtenerGarantias, puedeEditarGarantias } from './ListaGarantias'

export function nuevoFormularioGarantia(garantia?: Garantia) {
  const lista = obtenerGarantias()
  // The identity isn't among the values to edit; guardar puts it back.
  const { idUuid: _, ...datos } = garantia ?? lista.nuevo()
  return new Formulario(datos, {
    puedeEditar: puedeEditarGarantias,
    // Names one fault at a time, in this order; a description of blanks counts as missing.
    revisar: ({ envio, proveedor, equipo }) => {
      if (!envio) return { campo: 'envio', mensaje: 'Indica la fecha de envío' }
      if (!proveedor) return { campo: 'proveedor', mensaje: 'Selecciona el proveedor' }
      return equipo.trim() ? undefined : { campo: 'equipo', mensaje: 'Describe el equipo enviado' }
    },
    // A stored record keeps its identity, a new one takes the form's.
    guardar: (escritos, identidad) =>
      lista.guardar({ ...escritos, idUuid: garantia?.idUuid ?? identidad }, garantia),
  })
}
