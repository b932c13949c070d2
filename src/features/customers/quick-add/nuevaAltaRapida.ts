/*
 * Makes the form behind the quick registration: its first values, its check and its way of saving.
 * Saving first finds out whether the customer is there already. If so, only what was missing is
 * added to him; if not, a credit above 0 has to be authorized before he is created.
 */
import type { Cliente } from '#business/customer/Cliente'
import { PUBLICO_EN_GENERAL } from '#business/customer/datosFiscales'
import { PUBLICO_GENERAL } from '#business/customer/publicoGeneral'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { Formulario } from '#ui/forms/Formulario'
import { leerDinero } from '#ui/text/formato'
import { identificarCliente } from '../identificarCliente'
import { autorizarCredito, type CambiosCliente, obtenerServicioClientes } from '../ServicioClientes'
import { clienteDeAltaRapida, type DatosAltaRapida, revisarAltaRapida } from './altaRapida'

type AltaRapida = Formulario<DatosAltaRapida, Cliente>

/** A new customer, registered while he waits. */
export function nuevaAltaRapida(alias = ''): AltaRapida {
  const alta: AltaRapida = new Formulario<DatosAltaRapida, Cliente>(
    {
      alias: alias.trim().toLocaleUpperCase('es-MX'),
      titulo: '',
      nombre: '',
      pais: 'mexico',
      telefono: '',
      credito: '0',
      nombreFacturacion: '',
      rfc: '',
      codigoPostal: '',
    },
    { revisar: revisarAltaRapida, guardar: crear, alFallar: 'No se pudo crear el cliente' },
  )

  async function crear(datos: DatosAltaRapida, idUuid: string): Promise<Cliente | undefined> {
    const { alias, nombre, credito } = datos
    const quien = await identificarCliente(clienteDeAltaRapida(datos), idUuid)
    // An existing customer is completed and returned without touching his credit. If
    // `identificarCliente` gives nothing, nothing is saved.
    if (quien !== 'nuevo')
      return quien && obtenerServicioClientes().guardarCliente(quien, loQueFaltaba(quien, datos))
    const ahora = leerDinero(credito) ?? 0
    const creditoAutorizado =
      ahora > 0
        ? await autorizarCredito({ idCliente: 0, nombre: alias || nombre, antes: 0, ahora })
        : undefined
    // With 0 nobody is asked. With 1500 and no authorization the credit goes back to "0" and the
    // field is marked; saving again then creates him without credit.
    if (ahora === 0 || creditoAutorizado)
      return obtenerServicioClientes().crearClienteLocal(clienteDeAltaRapida(datos), {
        creditoAutorizado,
        idUuid,
      })
    alta.cambiar('credito', '0')
    alta.marcar({ campo: 'credito', mensaje: 'Sin autorización del dueño se guarda sin crédito' })
    return undefined
  }
  return alta
}

/**
 * These five are filled in together or not at all: a customer who has just an RFC gets none of the
 * others.
 */
const FISCALES = [
  'nombreFacturacion',
  'rfcCliente',
  'codigoPostalFiscal',
  'regimenFiscalCliente',
  'usoCfdiCliente',
] as const satisfies (keyof Cliente)[]

/** What was typed of somebody who is there already, as far as nothing was known of it. His limit stays. */
function loQueFaltaba(cliente: Cliente, datos: DatosAltaRapida): CambiosCliente {
  // `dichos` also holds the alias, name and credit that were typed. They are left out of the
  // result, so they never overwrite what he has.
  const { telefonoCliente, ...dichos } = clienteDeAltaRapida(datos)
  // An RFC goes with its own name and postal code, never with those of another one.
  const fiscales = FISCALES.some(campo => cliente[campo])
    ? {}
    : Object.fromEntries(FISCALES.map(campo => [campo, dichos[campo]]))
  return { ...fiscales, telefonoCliente: cliente.telefonoCliente || telefonoCliente }
}

/**
 * Writes through `cambiar`, like a user who types. An alias that was typed already is kept.
 */
export function precargarPublicoGeneral(alta: AltaRapida) {
  alta.cambiar('nombreFacturacion', PUBLICO_EN_GENERAL.nombre)
  alta.cambiar('rfc', PUBLICO_EN_GENERAL.rfc)
  if (!alta.datos.alias.trim()) alta.cambiar('alias', PUBLICO_GENERAL)
  mostrarAviso('Público en general', 'Régimen 616 y uso S01 fijos; al facturar se usa el C.P. de la empresa')
}
