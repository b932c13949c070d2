import { llaveSoporte } from '#data/access/llaveSoporte'
import { plataforma } from '#platform/Plataforma'

/** Who lets in a shop that forgot its PIN. */
export const soporte = {
  /** Empty where nobody does. */
  llave: llaveSoporte,
  get correo(): string {
    return plataforma().nube.direcciones.correoSoporte
  },
  /** Where the device's code goes, in words. */
  get aDonde(): string {
    return this.correo || plataforma().nube.direcciones.telefonoSoporte || 'soporte'
  },
}
