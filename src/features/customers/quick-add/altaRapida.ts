/*
 * Holds the rules of the quick form as plain functions without state. `revisarAltaRapida` finds
 * the first fault in what was typed, and `clienteDeAltaRapida` turns the same data into the fields
 * of a customer. The check has to come first, as the second function reports no fault.
 */
import { esCodigoPostal, esPublicoEnGeneral, PUBLICO_EN_GENERAL } from '#business/customer/datosFiscales'
import { telefonoParaGuardar } from '#business/customer/telefono'
import { mayusculas } from '#business/customer/textosCliente'
import type { PaisTelefonoCliente } from '#ui/fields/CampoTelefono'
import { esRfc, leerRfc } from '#ui/fields/leerRfc'
import type { Falla } from '#ui/forms/Formulario'
import { primeraFalla, type Revision } from '#ui/forms/primeraFalla'
import { leerDinero } from '#ui/text/formato'
import type { CambiosCliente } from '../ServicioClientes'
import { unirTituloYNombre } from '../titulos'

export interface DatosAltaRapida {
  alias: string
  /** "Ing.", for one: stands before the name. */
  titulo: string
  nombre: string
  pais: PaisTelefonoCliente
  telefono: string
  /**
   * Kept as typed; `leerDinero` reads it when it is checked and again when it is saved.
   */
  credito: string
  nombreFacturacion: string
  rfc: string
  codigoPostal: string
}

/** The first thing that is wrong. */
export function revisarAltaRapida(datos: DatosAltaRapida): Falla<DatosAltaRapida> | undefined {
  // Each entry says whether something is wrong, in which field, and what to tell. A credit that
  // can't be read counts as -1 and so fails like a negative one: "10%" is refused, "0" passes.
  const generales: Revision<DatosAltaRapida>[] = [
    [!datos.alias.trim() && !datos.nombre.trim(), 'alias', 'Captura al menos el alias del cliente'],
    [(leerDinero(datos.credito) ?? -1) < 0, 'credito', 'El crédito inicial debe ser un número válido'],
    [
      telefonoParaGuardar(datos.pais, datos.telefono) === undefined,
      'telefono',
      'El teléfono debe tener 10 dígitos',
    ],
  ]
  // Both fields may stay blank; they are checked only once something is typed.
  const fiscales: Revision<DatosAltaRapida>[] = [
    [datos.rfc.trim() !== '' && !esRfc(leerRfc(datos.rfc)), 'rfc', 'RFC inválido (12 o 13 caracteres SAT)'],
    [
      datos.codigoPostal.trim() !== '' && !esCodigoPostal(datos.codigoPostal),
      'codigoPostal',
      'CP fiscal debe ser 5 dígitos',
    ],
  ]
  // Fiscal faults are told only when the general data is right: an empty credit together with the
  // RFC "X" reports the credit.
  return primeraFalla(generales, 'Validación') ?? primeraFalla(fiscales, 'Datos fiscales')
}

/** The customer that the form describes, once nothing is wrong with it. */
export function clienteDeAltaRapida(datos: DatosAltaRapida): CambiosCliente {
  const nombre = datos.nombre.trim()
  // The general public gets its fixed regime and use; for anybody else both stay blank.
  const publico = esPublicoEnGeneral(datos)
  return {
    aliasCliente: mayusculas(datos.alias),
    nombreCliente: mayusculas(unirTituloYNombre(datos.titulo, nombre)),
    telefonoCliente: telefonoParaGuardar(datos.pais, datos.telefono),
    creditoCliente: leerDinero(datos.credito),
    nombreFacturacion: mayusculas(datos.nombreFacturacion),
    rfcCliente: leerRfc(datos.rfc),
    codigoPostalFiscal: datos.codigoPostal.trim(),
    regimenFiscalCliente: publico ? PUBLICO_EN_GENERAL.regimen : '',
    usoCfdiCliente: publico ? PUBLICO_EN_GENERAL.usoCfdi : '',
  }
}
