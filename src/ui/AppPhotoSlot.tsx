export interface FotoElegida {
  bytes: Uint8Array
  /** Media type: "image/jpeg". */
  tipo?: string
}

export interface PropsRanuraFoto {
  /** Counted from 1. */
  numero: number
  /** Take, pick or replace the photo. */
  alTocar: () => unknown
  alQuitar?: () => unknown
  elegida?: FotoElegida
  /** Path of a photo stored on this device. */
  ruta?: string
  /** Address in the cloud, or a path. */
  remota?: string
}

export function AppPhotoSlot(_props: PropsRanuraFoto) {
  return null
}
