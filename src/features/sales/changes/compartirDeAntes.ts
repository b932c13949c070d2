import { sigueAbierta } from '#business/document/DocumentoVenta'
import { buscar } from '#registry'
import { listasLeidas } from '../listasLeidas'
import { compartirCotizacion } from './cotizacionAbierta'

/** With an older one hardly anybody comes back; whoever takes it up again shares it by that. */
const DIAS = 30

/** Early versions kept quotes on the device that made them. The open ones of the last weeks go to all devices, once. */
export async function compartirDeAntes(): Promise<void> {
  await listasLeidas()
  const desde = Date.now() - DIAS * 86_400_000
  const deAntes = buscar('ListaVentas').recientes.filter(
    una =>
      sigueAbierta(una) &&
      !una.edicion &&
      // What belongs to a record waits where that is charged.
      !una.encargo &&
      Number(una.fechaDocumento) > desde,
  )
  for (const { idUuid } of deAntes) await compartirCotizacion(idUuid)
}
