import { nuevoUuid, uuidONulo } from '#data/database/ids'
import { registrarOperacion } from '#data/sync/operaciones'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional } from '#registry'
import { ajustesDeEmpresa, type TextosEmpresa } from './Empresa'

const CLAVE_FILA = 'onboarding.id_config_negocio'

/** The cloud keeps the data of the business in one row, always the same. */
async function idFilaNegocio(): Promise<string> {
  const { preferencias } = plataforma()
  const conocido = uuidONulo(preferencias.leer(CLAVE_FILA))
  if (conocido) return conocido
  const nuevo = nuevoUuid()
  await preferencias.guardar(CLAVE_FILA, nuevo)
  return nuevo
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
  await registrarOperacion({
    tipo: 'configuracion.negocio',
    descripcion: datos.nombreEmpresa,
    filas: [
      {
        tabla: 'configuracion',
        id: await idFilaNegocio(),
        campos: Object.fromEntries(Object.entries(campos).filter(([, valor]) => valor !== undefined)),
      },
    ],
  })
  await buscar('PreferenciasApp').cambiar(ajustesDeEmpresa(datos))
  await buscarOpcional('EstadoAcceso')?.fijar({ nombreNegocio: datos.nombreEmpresa })
  await buscarOpcional('EmpresaActiva')?.cargar()
}
