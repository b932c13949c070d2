/** What the customer reads across the counter; all of it as it is to be shown. */
export interface ContenidoPantallaCliente {
  titulo: string
  lineas?: readonly { texto: string; importe?: string }[]
  total?: string
  /** What he gets back, once he has paid. */
  cambio?: string
}

/** A second screen that faces the customer. It shows what it is given, and can do nothing. */
export interface PantallaCliente {
  /** Where it is; opened in a window of its own. */
  readonly direccion: string
  mostrar(contenido: ContenidoPantallaCliente): Promise<void>
}
