import { mostrarBannerAviso } from '#ui/dialogs/avisos'

/** Saved, but whoever it is for doesn't know of it yet: more words than "Listo" has time for. */
export const avisarPorSubir = (titulo: string, mensaje: string): void =>
  mostrarBannerAviso({ titulo, mensaje, tono: 'exito', segundos: 6 })
