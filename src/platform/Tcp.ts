/** An open line to a device on the network. */
export interface ConexionTcp {
  /** Ends when the bytes are on their way. */
  escribir(bytes: Uint8Array): Promise<void>
  /** What was written still arrives. */
  cerrar(): Promise<void>
}

/** Devices that speak no HTTP, such as printers. */
export interface Tcp {
  /** Fails in words for the user when nothing answers within the limit. */
  conectar(host: string, puerto: number, limiteMs: number): Promise<ConexionTcp>
}
