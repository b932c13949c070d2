import { leerLista, leerTexto } from '#data/database/valores'
import { plataforma } from '#platform/Plataforma'
import { ingresarTexto } from '#ui/dialogs/dialogos'

const CLAVE = 'crm.ficha.rubros_cotizacion_extra'
const LARGO = 32

/** Written like those that the program offers: "Redes y voz" is "REDES_Y_VOZ". */
export function normalizarRubro(texto: string): string {
  const limpio = texto
    .trim()
    .toLocaleUpperCase('es')
    .replace(/[^A-Z0-9ÁÉÍÓÚÜÑ\s_-]/g, '')
    .replace(/[\s_]+/g, '_')
    .replace(/^_|_$/g, '')
    .slice(0, LARGO)
  return limpio === 'OTRO' ? '' : limpio
}

/** Areas of work that somebody has added on this device. */
export const opcionesPropias = (): string[] =>
  leerLista(plataforma().preferencias.leer(CLAVE))
    .map(valor => normalizarRubro(leerTexto(valor)))
    .filter(Boolean)

/** Asks for one more; nothing where he went back, or named nothing. */
export async function agregarOpcionPropia(conocidas: readonly string[]): Promise<string | undefined> {
  const texto = await ingresarTexto({
    titulo: 'Especificar rubro',
    etiqueta: 'Nombre del rubro / área',
    pista: 'Ej. Alarmas, Redes, Cableado',
    guardar: 'Agregar',
  })
  const nueva = normalizarRubro(texto ?? '')
  if (!nueva) return undefined
  const propias = opcionesPropias()
  if (![...conocidas, ...propias].includes(nueva))
    await plataforma().preferencias.guardar(CLAVE, [...propias, nueva])
  return nueva
}
