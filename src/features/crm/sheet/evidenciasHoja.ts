import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { Adjuntos } from '#data/media/Adjuntos'
import { huellaDeHoja } from '../cambioTrasFirma'
import { obtenerEvidencias } from '../ListaEvidencias'
import { type Hoja, nombreEnHoja, obtenerListaHojas } from '../ListaHojas'

export type Firmante = 'cliente' | 'tecnico'

export const DE_FOTOS = 'crm_servicio'
export const DE_FIRMA = { cliente: 'crm_firma_cliente', tecnico: 'crm_firma_tecnico' } as const

/** Where a sheet tells all devices who has signed it. */
export const COLUMNAS_FIRMA = {
  cliente: { imagen: 'imagenFirmaCliente', ultima: 'ultimaFirmaCliente' },
  tecnico: { imagen: 'imagenFirmaTecnico', ultima: 'ultimaFirmaTecnico' },
} as const

/** What is kept as files of a sheet. */
export const fotosDe = (hoja: string): Adjuntos =>
  new Adjuntos({
    de: DE_FOTOS,
    id: hoja,
    comunes: obtenerEvidencias,
    ejemplo: 'Ej. Daño en conector LC, vista del rack…',
    donde: 'la hoja de trabajo',
  })

export const firmaDe = (hoja: string, quien: Firmante): Adjuntos =>
  new Adjuntos({ de: DE_FIRMA[quien], id: hoja })

/** The signature that counts: the one given here, or under which the cloud has a later one of another device. */
export function firmaVigente(hoja: string, quien: Firmante): { aqui: boolean; deOtro: string } {
  const { imagen, ultima } = COLUMNAS_FIRMA[quien]
  const guardada = obtenerListaHojas().porUuid(hoja)
  const aqui = firmaDe(hoja, quien).todos.some(({ idUuid }) => idUuid >= (guardada?.[ultima] ?? ''))
  return { aqui, deOtro: aqui ? '' : (guardada?.[imagen] ?? '') }
}

/** Whose work it is. */
const encargado = ({ persona }: Pick<Hoja, 'persona'>) => {
  const usuarios = obtenerListaUsuarios()
  return persona ? usuarios.porUuid(usuarios.actual(persona)) : undefined
}

/** The owner's own work, unless somebody else is named: who answers for it has done it, and nobody else has to sign. */
export const loHizoElDueno = (hoja: Hoja): boolean =>
  encargado(hoja)?.dueno === true && !hoja.firmaTecnico.trim()

/** The names under the signatures: where nobody has typed one, the customer's, and that of the colleague who got the work. */
export function nombresDeFirmas(hoja: Hoja): Readonly<Record<Firmante, string>> {
  const suya = encargado(hoja)
  return {
    cliente: hoja.firmaCliente.trim() || nombreEnHoja(hoja),
    // The owner has the work of all, and answers for it: his name stands there anyway.
    tecnico: hoja.firmaTecnico.trim() || (suya?.dueno ? '' : (suya?.nombre ?? '')),
  }
}

/** Who signs again takes his first signature back; the customer signs for what the sheet says now. */
export async function guardarFirma(hoja: string, quien: Firmante, bytes: Uint8Array): Promise<void> {
  const firma = firmaDe(hoja, quien)
  const antes = firma.todos
  await firma.agregar({ nombre: `firma_${quien}.png`, tipo: 'image/png', bytes })
  for (const vieja of antes) await firma.quitar(vieja)
  const guardada = quien === 'cliente' && obtenerListaHojas().porUuid(hoja)
  const [firmada] = guardada ? await obtenerListaHojas().completar([guardada]) : []
  if (firmada) await obtenerListaHojas().anotar(firmada, { firmado: huellaDeHoja(firmada) })
}
