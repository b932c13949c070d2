/** Where the cloud of this program lives. Empty: there is none, and nobody is offered an account. */
export interface DireccionesNube {
  /** Base of the login server. */
  login: string
  /** Base of the cloud API, for businesses that have no address of their own. */
  api: string
  /** Base of the service that keeps files. Empty: there is none. */
  storage: string
  /** Whether Google can tell who somebody is. */
  google: boolean
  /** Page with the legal documents. */
  legal: string
  /** Page where the account buys credits. */
  cuenta: string
  /** Of the pictures that maps are made of, with {z}, {x} and {y} in it. Empty: maps show no streets. */
  mapa: string
  /** Whose they are, in the words that their maker asks for. */
  autorMapa: string
  /** Base of the service that finds places by name. Empty: nobody is offered that search. */
  lugares: string
  /** Base of the service that leads somewhere by road. Empty: it isn't offered. */
  llegar: string
  /** The maker's web page with guides. Empty, like each way to its support below: it isn't offered. */
  ayudaWeb: string
  /** Opens a chat with the support; takes the first words as `text`. */
  chatSoporte: string
  telefonoSoporte: string
  correoSoporte: string
}

/** A line on which the server may speak first. */
export interface CanalVivo {
  /** The next text; nothing once the line has ended. */
  recibir(): Promise<string | undefined>
  enviar(texto: string): Promise<void>
  cerrar(): Promise<void>
}

export interface IdentidadGoogle {
  correo: string
  idToken: string
}

/** What an account in the cloud needs of the machine beyond plain requests. */
export interface PuertoNube {
  readonly direcciones: DireccionesNube
  /** Fails where the server doesn't take it. */
  abrirCanal(url: string): Promise<CanalVivo>
  /**
   * Google asks in the browser who it is and sends the answer to this machine. Nothing when the user went back;
   * an error tells in words what Google refused.
   */
  entrarConGoogle(abrir: (url: string) => Promise<boolean>): Promise<IdentidadGoogle | undefined>
}
