import { mismoMonto, redondear3 } from '#data/database/valores'

/** A document was saved before anybody learnt of it, and has been changed in its form since. */
export class ErrorGuardadoDistinto extends Error {
  override name = 'ErrorGuardadoDistinto'
  constructor() {
    super(
      'Esto ya se había guardado, sin lo que cambiaste después. Quita de aquí lo que ya está guardado y guarda lo que falta.',
    )
  }
}

interface Linea {
  /** UUID of the product. */
  idArticulo: string
  cantidad: number
}

/** Fails where a document that is to be saved once more no longer has the same goods. */
export function exigirMismasLineas(guardadas: readonly Linea[], nuevas: readonly Linea[]): void {
  const faltan = new Map<string, number>()
  const sumar = ({ idArticulo }: Linea, cantidad: number) =>
    faltan.set(idArticulo, redondear3((faltan.get(idArticulo) ?? 0) + cantidad))
  for (const linea of nuevas) sumar(linea, linea.cantidad)
  for (const linea of guardadas) sumar(linea, -linea.cantidad)
  if ([...faltan.values()].some(cantidad => cantidad !== 0)) throw new ErrorGuardadoDistinto()
}

/** The same of money that moved. */
export function exigirMismoMonto(guardado: number, nuevo: number): void {
  if (!mismoMonto(guardado, nuevo)) throw new ErrorGuardadoDistinto()
}
