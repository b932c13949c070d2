/** Only workers have these. */
interface FileSystemSyncAccessHandle {
  /**
   * Gives the number of bytes read, fewer than asked for at the file's end.
   */
  read(destino: Uint8Array<ArrayBuffer>, opciones: { at: number }): number
  write(origen: Uint8Array<ArrayBuffer>, opciones: { at: number }): number
  truncate(bytes: number): void
  getSize(): number
  flush(): void
  close(): void
}

interface FileSystemFileHandle {
  /**
   * Rejects while another handle holds the file.
   */
  createSyncAccessHandle(): Promise<FileSystemSyncAccessHandle>
}

interface FileSystemDirectoryHandle {
  keys(): AsyncIterableIterator<string>
}
