import type { Cliente } from '#business/customer/Cliente'
import { PUBLICO_EN_GENERAL } from '#business/customer/datosFiscales'
import { PUBLICO_GENERAL } from '#business/customer/publicoGeneral'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { Formulario } from '#ui/forms/Formulario'
import { leerDinero } from '#ui/text/formato'
import { esOtraPersona, YA_REGISTRADO } from '../esOtraPersona'
import { autorizarCredito, obtenerServicioClientes } from '../ServicioClientes'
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
    if (!(await esOtraPersona(clienteDeAltaRapida(datos), idUuid))) {
      alta.marcar({ campo: 'alias', mensaje: YA_REGISTRADO })
      return undefined
    }
    const ahora = leerDinero(credito) ?? 0
    const creditoAutorizado =
      ahora > 0
        ? await autorizarCredito({ idCliente: 0, nombre: alias || nombre, antes: 0, ahora })
        : undefined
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

export function precargarPublicoGeneral(alta: AltaRapida) {
  alta.cambiar('nombreFacturacion', PUBLICO_EN_GENERAL.nombre)
  alta.cambiar('rfc', PUBLICO_EN_GENERAL.rfc)
  if (!alta.datos.alias.trim()) alta.cambiar('alias', PUBLICO_GENERAL)
  mostrarAviso('Público en general', 'Régimen 616 y uso S01 fijos; al facturar se usa el C.P. de la empresa')
}
