import { plataforma } from '#platform/Plataforma'

const CLAVE = 'app.ingresos.precarga_registrar_con_iva'

/** Whether costs go into the shop's books with VAT: as the last time. */
export const leerRegistrarConIva = (): boolean => plataforma().preferencias.leer(CLAVE) !== false

export const guardarPreferenciaIva = (conIva: boolean) =>
  void plataforma().preferencias.guardar(CLAVE, conIva)
