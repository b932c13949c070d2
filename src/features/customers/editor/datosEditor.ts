/*
 * Turns a stored customer into the texts of his editor, checks them, and turns them back into the
 * changes to save. The order matters: `revisarEditorCliente` must find no fault before
 * `clienteDeEditor` runs, since that one takes an unreadable credit for 0. The workshop profile
 * enters through `datosDeCliente` but isn't part of what `clienteDeEditor` returns, so it has to
 * be saved separately. Nothing here keeps state.
 */
import type { Cliente } from '#business/customer/Cliente'
import { esCodigoPostal, esCorreo, PUBLICO_EN_GENERAL } from '#business/customer/datosFiscales'
import type { DatosPerfilTaller } from '#business/customer/PerfilTallerCliente'
import { separarTelefono, telefonoParaGuardar } from '#business/customer/telefono'
import { mayusculas } from '#business/customer/textosCliente'
import { enCatalogoSat, regimenesFiscales, usoCfdiCompatible, usosCfdi } from '#business/sat/CatalogosSat'
import { esRfc, leerRfc } from '#ui/fields/leerRfc'
import type { PaisTelefonoCliente } from '#ui/fields/leerTelefono'
import { fallaDeNumero } from '#ui/fields/textoCampo'
import type { Falla } from '#ui/forms/Formulario'
import { primeraFalla, type Revision } from '#ui/forms/primeraFalla'
import { leerDinero } from '#ui/text/formato'
import type { CambiosCliente } from '../ServicioClientes'
import { separarTituloDeNombre, unirTituloYNombre } from '../titulos'

/** A customer as his editor shows him: texts as they are typed. */
export interface DatosEditorCliente extends DatosPerfilTaller {
  alias: string
  /** "Ing.", for one: stands before the name. */
  titulo: string
  nombre: string
  direccion: string
  pais: PaisTelefonoCliente
  /**
   * The local number without the country's prefix: 15551234567 is shown as `usa` and 5551234567,
   * and `telefonoParaGuardar` joins the two again.
   */
  telefono: string
  /**
   * May hold "5,000" or no number at all until `creditoIlegible` has looked at it.
   */
  credito: string
  nombreFacturacion: string
  rfc: string
  regimenFiscal: string
  codigoPostalFiscal: string
  usoCfdi: string
  email: string
}

/**
 * The profile is stored apart from the customer, so the caller loads it first; `SIN_PERFIL` serves
 * where there is none.
 */
export function datosDeCliente(cliente: Cliente, perfil: DatosPerfilTaller): DatosEditorCliente {
  // The title is kept apart while editing and joined again on saving: "LIC. JUAN PEREZ" gives
  // "Lic." and "JUAN PEREZ".
  const { titulo, nombre } = separarTituloDeNombre(cliente.nombreCliente)
  const { pais, local } = separarTelefono(cliente.telefonoCliente)
  const { nivelPrecio, descuentoFijoPct, esTaller, diasCredito, mecanicosAutorizados, vehiculos } = perfil
  // `vehiculos` is the very array that `perfil` holds, not a copy: changing it in place would
  // change the profile too.
  return {
    alias: mayusculas(cliente.aliasCliente),
    titulo,
    nombre: mayusculas(nombre),
    direccion: mayusculas(cliente.direccionCliente),
    pais,
    telefono: local,
    credito: String(cliente.creditoCliente),
    nombreFacturacion: mayusculas(cliente.nombreFacturacion),
    rfc: leerRfc(cliente.rfcCliente),
    regimenFiscal: cliente.regimenFiscalCliente.trim(),
    codigoPostalFiscal: cliente.codigoPostalFiscal,
    usoCfdi: cliente.usoCfdiCliente.trim().toUpperCase(),
    email: cliente.emailCliente,
    nivelPrecio,
    descuentoFijoPct,
    esTaller,
    diasCredito,
    mecanicosAutorizados,
    vehiculos,
  }
}

/** Of several faults the first one counts. Empty fiscal data is none: it is only needed for an invoice. */
function revisionesFiscales(datos: DatosEditorCliente): Revision<DatosEditorCliente>[] {
  // Cleaned the same way as in `clienteDeEditor`, so the checks judge what would be saved and not
  // how it was typed: "aaa010101aaa" is a valid RFC.
  const nombre = mayusculas(datos.nombreFacturacion)
  const rfc = leerRfc(datos.rfc)
  const regimen = datos.regimenFiscal.trim()
  const uso = datos.usoCfdi.trim().toUpperCase()
  const correo = datos.email.trim().toLowerCase()
  const postal = datos.codigoPostalFiscal.trim()
  // With the RFC of the general public, name, regime and use are fixed. Each may stay empty, but
  // none may differ: JUAN PEREZ beside that RFC is a fault.
  const publico = rfc === PUBLICO_EN_GENERAL.rfc
  // Regime and use are compared with each other only if both are in the catalogue, so an unknown
  // code gets its own message and no second one about compatibility.
  const [conRegimen, conUso] = [enCatalogoSat(regimenesFiscales, regimen), enCatalogoSat(usosCfdi, uso)]
  // The order decides what the user is told. Regime "61" fails on its digits before the catalogue
  // is asked, while "999" passes the digits and fails there; 616 with G03 gets as far as the
  // compatibility check.
  return [
    [rfc !== '' && !esRfc(rfc), 'rfc', 'RFC inválido (12 o 13 caracteres SAT)'],
    [regimen !== '' && !/^\d{3}$/.test(regimen), 'regimenFiscal', 'Régimen fiscal debe ser 3 dígitos'],
    [regimen !== '' && !conRegimen, 'regimenFiscal', `Régimen fiscal ${regimen} no está en catálogo SAT`],
    [
      postal !== '' && !esCodigoPostal(postal),
      'codigoPostalFiscal',
      'Código postal fiscal debe ser 5 dígitos',
    ],
    [uso !== '' && !conUso, 'usoCfdi', `Uso CFDI ${uso} no está en catálogo SAT`],
    [
      conRegimen && conUso && !usoCfdiCompatible(uso, regimen),
      'usoCfdi',
      `Uso CFDI ${uso} no es compatible con régimen ${regimen}`,
    ],
    [correo !== '' && !esCorreo(correo), 'email', 'Email inválido'],
    [
      publico && nombre !== '' && nombre !== PUBLICO_EN_GENERAL.nombre,
      'rfc',
      `Con RFC público en general el nombre debe ser "${PUBLICO_EN_GENERAL.nombre}"`,
    ],
    [
      publico && regimen !== '' && regimen !== PUBLICO_EN_GENERAL.regimen,
      'regimenFiscal',
      'Público en general requiere régimen 616',
    ],
    [
      publico && uso !== '' && uso !== PUBLICO_EN_GENERAL.usoCfdi,
      'usoCfdi',
      'Público en general requiere uso CFDI S01',
    ],
  ]
}

/** Read as a number, "5 mil" would be no credit at all. */
export const creditoIlegible = ({ credito }: Pick<DatosEditorCliente, 'credito'>): boolean =>
  fallaDeNumero(credito) !== undefined || (leerDinero(credito) ?? 0) < 0

export const CREDITO_ILEGIBLE = 'El crédito debe ser un número válido'

export function revisarEditorCliente(datos: DatosEditorCliente): Falla<DatosEditorCliente> | undefined {
  // Undefined is the sign of a phone that can't be saved; an empty one is no fault. A title
  // doesn't count as a name: "Ing." with a blank alias is refused.
  const generales: Revision<DatosEditorCliente>[] = [
    [
      telefonoParaGuardar(datos.pais, datos.telefono) === undefined,
      'telefono',
      'Si capturas teléfono, debe tener 10 dígitos',
    ],
    [creditoIlegible(datos), 'credito', CREDITO_ILEGIBLE],
    [!datos.alias.trim() && !datos.nombre.trim(), 'alias', 'Captura al menos el alias del cliente'],
  ]
  // The fiscal checks don't run until the general ones pass, and the second argument tells the two
  // groups apart.
  return primeraFalla(generales, 'Validación') ?? primeraFalla(revisionesFiscales(datos), 'Datos fiscales')
}

/** What the form says of the customer, once nothing is wrong with it. */
export const clienteDeEditor = (datos: DatosEditorCliente): CambiosCliente => ({
  nombreCliente: mayusculas(unirTituloYNombre(datos.titulo, datos.nombre)),
  aliasCliente: mayusculas(datos.alias),
  nombreFacturacion: mayusculas(datos.nombreFacturacion),
  direccionCliente: mayusculas(datos.direccion),
  telefonoCliente: telefonoParaGuardar(datos.pais, datos.telefono),
  creditoCliente: leerDinero(datos.credito) ?? 0,
  rfcCliente: leerRfc(datos.rfc),
  regimenFiscalCliente: datos.regimenFiscal.trim(),
  codigoPostalFiscal: datos.codigoPostalFiscal.trim(),
  usoCfdiCliente: datos.usoCfdi.trim().toUpperCase(),
  emailCliente: datos.email.trim().toLowerCase(),
})
