/** Hides session tokens; every logged text passes through here. */
export const enmascararSecretos = (texto: string) =>
  texto.replace(/Bearer\s+\S+/gi, 'Bearer <oculto>').replace(/eyJ[\w-]+\.[\w-]+\.[\w-]+/g, '<jwt>')

const DATOS_PERSONALES: [RegExp, string][] = [
  [/[A-Za-z0-9._%+-]+@[A-Za-z0-9.-]+\.[A-Za-z]{2,}/g, '<correo>'],
  [/\b[A-Z&Ñ]{3,4}[0-9]{6}[A-Z0-9]{3}\b/g, '<rfc>'],
  [/\$\s?[0-9][0-9,]*(\.[0-9]+)?/g, '<monto>'],
  [/[A-Za-z]:\\Users\\[^\\\s]+/gi, 'C:\\Users\\<u>'],
  [/\/data\/user\/[0-9]+\/\S+/g, '<ruta_app>'],
  [/[A-Za-z0-9_-]{32,}/g, '<token>'],
  [/[0-9]{6,}/g, '<num>'],
]

/** For texts that leave the device in error reports. */
export function enmascararDatosPersonales(texto: string, largo: number): string {
  const limpio = DATOS_PERSONALES.reduce((t, [patron, marca]) => t.replace(patron, () => marca), texto)
  return limpio.slice(0, largo)
}
