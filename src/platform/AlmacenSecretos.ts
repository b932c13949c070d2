/** Small secrets, kept where only the owner of this account on the machine can read them. */
export interface AlmacenSecretos {
  leer(nombre: string): Promise<string | undefined>
  guardar(nombre: string, valor: string): Promise<void>
  borrar(nombre: string): Promise<void>
}

/** Keys that seal and open, and that nobody can read out. */
export interface LlavesEquipo {
  leer(nombre: string): Promise<CryptoKey | undefined>
  /** Takes the place of the one before. */
  nueva(nombre: string): Promise<CryptoKey>
}
