import { Adjuntos } from '#data/media/Adjuntos'

/** What is kept as files of a sheet, on the device where it was taken. */
export const fotosDe = (hoja: string): Adjuntos => new Adjuntos({ de: 'crm_servicio', id: hoja })

export type Firmante = 'cliente' | 'tecnico'

export const firmaDe = (hoja: string, quien: Firmante): Adjuntos =>
  new Adjuntos({ de: `crm_firma_${quien}`, id: hoja })

/** Who signs again takes his first signature back. */
export async function guardarFirma(hoja: string, quien: Firmante, bytes: Uint8Array): Promise<void> {
  const firma = firmaDe(hoja, quien)
  const antes = firma.todos
  await firma.agregar({ nombre: `firma_${quien}.png`, tipo: 'image/png', bytes })
  for (const vieja of antes) await firma.quitar(vieja)
}
