import type { PaisTelefonoCliente } from '#ui/campos/CampoTelefono'
import type { Falla } from '#ui/campos/Formulario'
import { leerDinero } from '#ui/textos/formato'
import { esCodigoPostal, esRfc, limpiarRfc, PUBLICO_EN_GENERAL } from '../datosFiscales'
import type { CambiosCliente } from '../ServicioClientes'
import { telefonoParaGuardar } from '../telefono'
import { unirTituloYNombre } from '../titulos'

export interface DatosAltaRapida {
  alias: string
  /** "Ing.", for one: stands before the name. */
  titulo: string
  nombre: string
  pais: PaisTelefonoCliente
  telefono: string
  credito: string
  nombreFacturacion: string
  rfc: string
  codigoPostal: string
}

const mayusculas = (texto: string) => texto.trim().toLocaleUpperCase('es-MX')

export const esPublicoEnGeneral = ({ rfc }: Pick<DatosAltaRapida, 'rfc'>) =>
  limpiarRfc(rfc) === PUBLICO_EN_GENERAL.rfc

/** The first thing that is wrong. */
export function revisarAltaRapida(datos: DatosAltaRapida): Falla<DatosAltaRapida> | undefined {
  const revisiones: [boolean, keyof DatosAltaRapida, titulo: string, mensaje: string][] = [
    [
      !datos.alias.trim() && !datos.nombre.trim(),
      'alias',
      'Validación',
      'Captura al menos el alias del cliente',
    ],
    [
      (leerDinero(datos.credito) ?? -1) < 0,
      'credito',
      'Validación',
      'El crédito inicial debe ser un número válido',
    ],
    [
      telefonoParaGuardar(datos.pais, datos.telefono) === undefined,
      'telefono',
      'Validación',
      'El teléfono debe tener 10 dígitos',
    ],
    [
      datos.rfc.trim() !== '' && !esRfc(datos.rfc),
      'rfc',
      'Datos fiscales',
      'RFC inválido (12 o 13 caracteres SAT)',
    ],
    [
      datos.codigoPostal.trim() !== '' && !esCodigoPostal(datos.codigoPostal),
      'codigoPostal',
      'Datos fiscales',
      'CP fiscal debe ser 5 dígitos',
    ],
  ]
  const falla = revisiones.find(([mal]) => mal)
  return falla && { campo: falla[1], titulo: falla[2], mensaje: falla[3] }
}

/** The customer that the form describes, once nothing is wrong with it. */
export function clienteDeAltaRapida(datos: DatosAltaRapida): CambiosCliente {
  const nombre = datos.nombre.trim()
  const publico = esPublicoEnGeneral(datos)
  return {
    aliasCliente: mayusculas(datos.alias),
    nombreCliente: mayusculas(unirTituloYNombre(datos.titulo, nombre)),
    telefonoCliente: telefonoParaGuardar(datos.pais, datos.telefono),
    creditoCliente: leerDinero(datos.credito),
    nombreFacturacion: mayusculas(datos.nombreFacturacion),
    rfcCliente: limpiarRfc(datos.rfc),
    codigoPostalFiscal: datos.codigoPostal.trim(),
    regimenFiscalCliente: publico ? PUBLICO_EN_GENERAL.regimen : '',
    usoCfdiCliente: publico ? PUBLICO_EN_GENERAL.usoCfdi : '',
  }
}
