/** Files that are being copied. Whoever takes one of them from its place waits until that is done. */
export class CopiasEnCurso {
  private enCurso = new Map<Promise<unknown>, readonly string[]>()

  async copiar<T>(archivos: readonly string[], copiar: () => Promise<T>): Promise<T> {
    const copia = copiar()
    this.enCurso.set(copia, archivos)
    try {
      return await copia
    } finally {
      this.enCurso.delete(copia)
    }
  }

  async esperar(archivos: readonly unknown[]): Promise<void> {
    const suyas = [...this.enCurso].filter(([, copiados]) => copiados.some(uno => archivos.includes(uno)))
    await Promise.allSettled(suyas.map(([copia]) => copia))
  }
}
