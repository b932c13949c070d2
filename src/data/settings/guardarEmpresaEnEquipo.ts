import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid, uuidONulo } from '#data/database/ids'
import { isoLocal } from '#data/database/tiempo'
import { filasPorClave } from '#data/sync/filasUnicas'
import { registrarOperacion } from '#data/sync/operaciones'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional } from '#registry'
import { ajustesDeEmpresa, type TextosEmpresa } from './Empresa'

const CLAVE_FILA = 'onboarding.id_config_negocio'

/** The data of the business are one row, always the same, whichever device or backup it came from. */
async function filaNegocio(): Promise<{ id: string; falta: boolean }> {
  const conocida = (await filasPorClave(exigirBase())).get('negocio')
  if (conocida) return { id: conocida, falta: false }
  const { preferencias } = plataforma()
  const anterior = uuidONulo(preferencias.leer(CLAVE_FILA))
  const id = anterior ?? nuevoUuid()
  if (!anterior) await preferencias.guardar(CLAVE_FILA, id)
  return { id, falta: true }
}

/**
 * Keeps the data of the business where tickets, quotes and the top bar read them, and has the cloud told. What is
 * missing stays as it is.
 */
export async function guardarEmpresaEnEquipo(
  datos: Partial<TextosEmpresa> & Pick<TextosEmpresa, 'nombreEmpresa'>,
): Promise<void> {
  const campos = {
    clave: 'negocio',
    nombre_comercial: datos.nombreEmpresa,
    direccion: datos.direccionEmpresa,
    telefono: datos.telefonoEmpresa,
    correo: datos.emailEmpresa,
  }
  const { id, falta } = await filaNegocio()
  await registrarOperacion({
    tipo: 'configuracion.negocio',
    descripcion: datos.nombreEmpresa,
    // A backup holds what stands in the database, and no settings of the device.
    enEquipo: tx => {
      const json = JSON.stringify({ id, clave: 'negocio' })
      if (falta) tx.guardar('sync_hecho', { tabla: 'configuracion', id, json, updatedAt: isoLocal() })
    },
    filas: [
      {
        tabla: 'configuracion',
        id,
        campos: Object.fromEntries(Object.entries(campos).filter(([, valor]) => valor !== undefined)),
      },
    ],
  })
  await buscar('PreferenciasApp').cambiar(ajustesDeEmpresa(datos))
  await buscarOpcional('EstadoAcceso')?.fijar({ nombreNegocio: datos.nombreEmpresa })
  await buscarOpcional('EmpresaActiva')?.cargar()
}
