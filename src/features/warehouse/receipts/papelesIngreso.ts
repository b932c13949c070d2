/*
 * Keeps the papers of a receipt as attachments and tells the other devices of them through shared
 * configuration records. Reading, sharing and watching all go through the same registered list,
 * which is handed on as a function and so is asked for only when one of them needs it.
 */
import { type AdjuntosComunes, comoAdjuntos } from '#data/media/AdjuntoComun'
import { Adjuntos } from '#data/media/Adjuntos'
import { compartirAdjuntos, cuidarAdjuntos } from '#data/media/compartirAdjuntos'
import { RegistrosConfiguracion } from '#data/records/RegistrosConfiguracion'
import { obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaPapelesIngreso: AdjuntosComunes
  }
}

/**
 * Attaching and sharing must use the same value.
 */
const DE = 'compra'

/** Where all devices learn of them. */
const comunes = (): AdjuntosComunes =>
  obtener(
    'ListaPapelesIngreso',
    () =>
      new RegistrosConfiguracion({
        entrada: 'compra.papel',
        tipo: 'papel_ingreso',
        titulo: 'Foto o documento de un ingreso',
        ...comoAdjuntos('id_registro'),
      }),
  )

/** The invoice or ticket with which goods came, and photos of them. */
export const papelesDeIngreso = (id: string): Adjuntos => new Adjuntos({ de: DE, id, comunes })

export const compartirPapelesIngreso = (): Promise<void> => compartirAdjuntos(DE, comunes)

export const cuidarPapelesIngreso = (): void =>
  cuidarAdjuntos({ fuente: 'Ingresos', compartir: compartirPapelesIngreso, comunes: [comunes] })
