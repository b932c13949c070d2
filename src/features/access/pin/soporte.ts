import { llaveSoporte } from '#data/access/llaveSoporte'

/** Who answers for the program, as it was built: `VITE_CORREO_SOPORTE` and the key from `scripts/soporte.mjs`. */
export const soporte = {
  correo: String(import.meta.env?.VITE_CORREO_SOPORTE ?? ''),
  llave: llaveSoporte,
}
