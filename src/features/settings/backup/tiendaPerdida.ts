import { guardarSeguro, leerSeguro } from '#data/secure/colaSegura'
import { plataforma } from '#platform/Plataforma'
import { avisoAdvertencia } from '#ui/dialogs/avisos'

/** Away from the data and their copies, which may be lost together. */
const CLAVE = 'hay_tienda_v1'

/** From now on there is something to miss on this device. */
export async function anotarTienda(): Promise<void> {
  plataforma().nota?.guardar(CLAVE)
  if (!(await leerSeguro(CLAVE))) await guardarSeguro(CLAVE, new Date().toISOString())
}

/** For a device that looks new: whoever had a shop on it learns that its data are gone. */
export async function avisarTiendaPerdida(): Promise<void> {
  if (!(await leerSeguro(CLAVE)) && plataforma().nota?.leer() !== CLAVE) return
  await avisoAdvertencia(
    'En este equipo ya había una tienda, pero sus datos y sus copias ya no están. Si moviste la carpeta de datos o tienes una copia de ella, cierra Tiendora, ponla en su lugar y vuelve a abrir. Si tenías cuenta, entra con ella; si guardaste un respaldo cifrado, impórtalo en Configuración general.',
    { titulo: 'Faltan los datos de tu tienda' },
  )
}
