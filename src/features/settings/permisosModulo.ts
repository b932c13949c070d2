/*
 * Holds which device permissions a module needs, with the short labels and the explanation shown
 * for them. The lookups accept any module name and answer with an empty list or text for one that
 * has no entry.
 */
import type { Permiso } from '#platform/PermisosDispositivo'

/** What a module needs of the device; the others need nothing. In the order in which they are asked for. */
const POR_MODULO = {
  agenda_crm: ['notificaciones', 'alarmasExactas'],
  deudas: ['notificaciones'],
  ahorros: ['notificaciones'],
  monitoreo: ['ubicacionSiempre'],
} as const satisfies Record<string, readonly Permiso[]>

export const modulosConPermisos = Object.keys(POR_MODULO)

/**
 * Partial on purpose of its type: a permission without a label, such as ubicacion, is left out of
 * etiquetasPermisos rather than shown by its key.
 */
const ETIQUETAS: { readonly [P in Permiso]?: string } = {
  notificaciones: 'Notificaciones',
  alarmasExactas: 'Alarmas',
  ubicacionSiempre: 'Ubicación',
  calendario: 'Calendario',
  camara: 'Cámara',
  galeria: 'Fotos',
  bluetooth: 'Bluetooth',
}

/**
 * Keyed by POR_MODULO, so a module added there without an explanation here doesn't compile.
 */
const EXPLICACIONES: Record<keyof typeof POR_MODULO, string> = {
  agenda_crm:
    'Agenda CRM usa notificaciones y alarmas exactas para recordarte tus citas y seguimientos a la hora programada.',
  deudas: 'Deudas usa notificaciones para recordarte vencimientos de pagos.',
  ahorros: 'Ahorros usa notificaciones para avisarte sobre tus metas y movimientos.',
  monitoreo:
    'Este módulo necesita permiso de ubicación «Permitir todo el tiempo» para registrar la posición de los equipos mientras Tiendora está abierta.',
}

/**
 * Narrows the name to a key of POR_MODULO, which lets both tables be indexed without a cast.
 */
const conocido = (modulo: string): modulo is keyof typeof POR_MODULO => Object.hasOwn(POR_MODULO, modulo)

export const permisosDeModulo = (modulo: string): readonly Permiso[] =>
  conocido(modulo) ? POR_MODULO[modulo] : []

/** "Notificaciones, Alarmas" */
export const etiquetasPermisos = (modulo: string): string =>
  permisosDeModulo(modulo)
    .flatMap(permiso => ETIQUETAS[permiso] ?? [])
    .join(', ')

export const explicacionPermisos = (modulo: string): string => (conocido(modulo) ? EXPLICACIONES[modulo] : '')
