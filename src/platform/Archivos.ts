export interface EntradaArchivo {
  nombre: string
  carpeta: boolean
  bytes: number
  modificadoMs: number
}

/** Files inside the program's own data folder. Paths are relative with "/"; one that leads out is refused. */
export interface Archivos {
  leer(ruta: string): Promise<Uint8Array | undefined>
  leerTexto(ruta: string): Promise<string | undefined>
  /** Whole or not at all: written beside, flushed, then renamed. Makes missing folders. */
  guardar(ruta: string, contenido: Uint8Array | string): Promise<void>
  agregar(ruta: string, texto: string): Promise<void>
  listar(carpeta: string): Promise<EntradaArchivo[]>
  existe(ruta: string): Promise<boolean>
  mover(origen: string, destino: string): Promise<void>
  /** A file, or a folder with all it holds; a missing one is no failure. */
  borrar(ruta: string): Promise<void>
}
