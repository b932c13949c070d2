/** An open line to a device, however it is connected. Every failure is an error in words for the user. */
export interface Linea {
  /** What has arrived since the last time, or the next that does. Nothing once the line has ended. */
  recibir(): Promise<Uint8Array | undefined>
  /** Ends when the bytes are on their way. */
  escribir(bytes: Uint8Array): Promise<void>
  /** What was written still arrives. Closing twice does no harm. */
  cerrar(): Promise<void>
}
