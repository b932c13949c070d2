import { CLAVE_EMPRESA } from '#data/access/quienDecide'
import { exigirBase } from '#data/database/BaseLocal'
import { isoLocal } from '#data/database/tiempo'
import { leerJson, leerObjeto } from '#data/database/valores'
import { filasPorClave, idFilaUnica } from '#data/sync/filasUnicas'
import { registrarOperacion } from '#data/sync/operaciones'
import { buscar, buscarOpcional } from '#registry'
import { ajustesDeEmpresa, empresaAFila, empresaDeAjustes, type TextosEmpresa } from './Empresa'

/** The data of the business are one row, the same on every device, also before an account or a network joins them. */
async function filaNegocio(): Promise<{ id: string; json?: string }> {
  const conocida = (await filasPorClave(exigirBase())).get(CLAVE_EMPRESA)
  if (conocida) {
    const sql = "SELECT json FROM sync_hecho WHERE tabla = 'configuracion' AND id = ?"
    const [fila] = await exigirBase().consultar<{ json: string }>(sql, [conocida])
    return { id: conocida, json: fila?.json }
  }
  return { id: idFilaUnica(buscar('BaseLocal').claveEmpresa ?? '', CLAVE_EMPRESA) }
}

/**
 * Keeps the data of the business where tickets, quotes and the top bar read them, and has the cloud told. What is
 * missing stays as it is.
 */
export async function guardarEmpresaEnEquipo(
  datos: Partial<TextosEmpresa> & Pick<TextosEmpresa, 'nombreEmpresa'>,
): Promise<void> {
  const { id, json } = await filaNegocio()
  const conocidos = leerObjeto(leerJson(json))
  const deAqui = empresaAFila(empresaDeAjustes(buscar('PreferenciasApp')))
  // What a new device has never had isn't cleared there: the others may know it.
  const cambios = Object.entries(empresaAFila(datos)).filter(([columna, texto]) =>
    conocidos[columna] == null ? texto || deAqui[columna] : conocidos[columna] !== texto,
  )
  // On his phone the owner may have said otherwise since.
  const antes = Object.fromEntries(cambios.map(([columna]) => [columna, conocidos[columna] ?? null]))
  const campos = { clave: CLAVE_EMPRESA, ...Object.fromEntries(cambios) }
  await registrarOperacion({
    tipo: 'configuracion.negocio',
    descripcion: datos.nombreEmpresa,
    // A backup holds what stands in the database, and no settings of the device.
    enEquipo: tx => {
      const nueva = { tabla: 'configuracion', id, json: JSON.stringify({ id, clave: CLAVE_EMPRESA }) }
      if (!json) tx.guardar('sync_hecho', { ...nueva, updatedAt: isoLocal() })
    },
    filas: [{ tabla: 'configuracion', id, campos, antes }],
  })
  await buscar('PreferenciasApp').cambiar(ajustesDeEmpresa(datos))
  await buscarOpcional('EstadoAcceso')?.fijar({ nombreNegocio: datos.nombreEmpresa })
}
