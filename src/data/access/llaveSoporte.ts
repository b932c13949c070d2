/** What support signs with for whoever forgot his PIN, as the program was built: the key from `scripts/soporte.mjs`. */
export const llaveSoporte = String(import.meta.env?.VITE_LLAVE_SOPORTE ?? '')
