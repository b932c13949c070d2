import { baseLocalAbierta } from '#data/database/BaseLocal'
import { sumarDias } from '#data/database/tiempo'
import type { FuenteRecordatorios } from '#features/notifications/Recordatorio'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { tienePermiso } from '#nav/access/permisos'
import { buscar } from '#registry'
import { esParaMi, veEquipo } from '../exigirSuyo'
import { obtenerDocumentosHoja } from '../ListaDocumentosHoja'
import {
  clienteDeHoja,
  esperaCobro,
  fechaDeHoja,
  obtenerListaHojas,
  obtenerMaterialesHoja,
  tituloDeHoja,
} from '../ListaHojas'
import { queFalta, sinCobrar, textoMateriales } from '../sinCobrar'

/** No phone stays without signal for longer; on the sheet itself it is told as long as it holds. */
const DIAS = 60

/** What arrives on a sheet that has ended already stands in no sale: nobody would ever ask for that money. */
export const recordatorioSinCobrar: FuenteRecordatorios = async ahora => {
  if (!moduloEnUso('hojas_trabajo') || !baseLocalAbierta()) return []
  const [hojas, materiales] = [obtenerListaHojas(), obtenerMaterialesHoja()]
  const documentos = [obtenerDocumentosHoja(), buscar('ListaVentas')]
  await Promise.all([hojas, materiales, ...documentos].map(({ carga }) => carga))
  return hojas.todos.flatMap(hoja => {
    const { idUuid, persona } = hoja
    const momento = fechaDeHoja(hoja)
    const hasta = momento && sumarDias(momento, DIAS)
    if (!hasta || hasta <= ahora || !(esParaMi(persona) || veEquipo('pag.crm.hojas.equipo'))) return []
    const porCobrar = esperaCobro(hoja)
    // Who may not sell has done his part.
    if (porCobrar && !tienePermiso('pag.ventas.crear')) return []
    const faltan = sinCobrar(hoja)
    if (!faltan.length) return []
    return {
      // Whatever comes later is told again.
      clave: `hoja:${idUuid}:sin_cobrar:${faltan.at(-1)!.idUuid}`,
      momento,
      hasta,
      titulo: `Materiales sin ${queFalta(hoja)}: ${tituloDeHoja(hoja)}`,
      cuerpo: `${textoMateriales(faltan)} · ${clienteDeHoja(hoja)}. ${porCobrar ? 'El trabajo ya se terminó.' : 'Llegaron cuando la hoja ya estaba cerrada.'}`,
      ruta: `/crm-servicio-detalle?id=${idUuid}`,
    }
  })
}
