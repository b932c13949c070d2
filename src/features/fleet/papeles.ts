/*
 * Ties the photos and papers of the fleet's records to the shared lists through which devices
 * learn of them. `papelesDe` gives the attachments of one record, with the list chosen by the kind
 * of record; sharing goes through the same table, so both agree on where an entry belongs.
 */
import { type AdjuntosComunes, comoAdjuntos } from '#data/media/AdjuntoComun'
import { Adjuntos } from '#data/media/Adjuntos'
import { compartirAdjuntos, cuidarAdjuntos } from '#data/media/compartirAdjuntos'
import { RegistrosConfiguracion } from '#data/records/RegistrosConfiguracion'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaFotosHojaDia: AdjuntosComunes
    ListaPapelesUnidad: AdjuntosComunes
  }
}

/**
 * Passed around as a function and called when needed, so loading the module creates no list.
 */
const deHojas = (): AdjuntosComunes =>
  obtener(
    'ListaFotosHojaDia',
    () =>
      new RegistrosNube({
        tabla: 'flota_hoja_fotos',
        aparte: 'flota.foto',
        tipo: 'foto_flota',
        titulo: 'Foto de una hoja del día',
        ...comoAdjuntos('id_hoja'),
      }),
  )

/**
 * Serves vehicles and their services alike.
 */
const deUnidades = (): AdjuntosComunes =>
  obtener(
    'ListaPapelesUnidad',
    () =>
      new RegistrosConfiguracion({
        entrada: 'flota.papel',
        tipo: 'papel_flota',
        titulo: 'Foto o documento de una unidad',
        ...comoAdjuntos('id_registro'),
      }),
  )

/** Where all devices learn of the photos and papers of each kind of record. */
const COMUNES = { flota_hoja: deHojas, flota_unidad: deUnidades, flota_servicio: deUnidades }

/**
 * The keys are what an attachment keeps as its `clase`, the texts are for display; renaming a key
 * would part existing entries from their label.
 */
const CLASES = {
  COMPROBANTE_MATERIAL: 'Comprobante de material',
  NOTA_SERVICIO: 'Nota de servicio',
  OTRO: 'Otro',
}

/** The photos and papers of a vehicle, of one of its services or of its day. */
export const papelesDe = (de: keyof typeof COMUNES, id: string): Adjuntos =>
  new Adjuntos({
    de,
    id,
    comunes: COMUNES[de],
    ...(de === 'flota_servicio' && { clases: CLASES }),
    ...(de === 'flota_hoja' && {
      ejemplo: 'Ej. Golpe en defensa, nivel de aceite…',
      donde: 'la hoja del día',
    }),
  })

export async function compartirPapeles(): Promise<void> {
  // One kind after the other. The list for vehicles is gone through twice, once for each kind that
  // uses it.
  for (const [de, comunes] of Object.entries(COMUNES)) await compartirAdjuntos(de, comunes)
}

/**
 * Names each list once, although two kinds share one of them.
 */
export const cuidarPapeles = (): void =>
  cuidarAdjuntos({ fuente: 'Flota', compartir: compartirPapeles, comunes: [deHojas, deUnidades] })
