export interface PeticionHttp {
  metodo: string
  ruta: string
  consulta: Record<string, string>
  cuerpo: string
}

/** An answer is always JSON. */
export interface ContestacionHttp {
  estado: number
  cuerpo: unknown
}

export interface OpcionesServidorHttp {
  puerto: number
  /** Whoever doesn't send this header with this value gets `negada`, and nobody reads what he sends. */
  llave: { encabezado: string; valor: string; negada: ContestacionHttp }
  atender(peticion: PeticionHttp): Promise<ContestacionHttp>
}

export interface ServidorAbierto {
  puerto: number
  /** Drops open connections too. */
  cerrar(): Promise<void>
}

/** Answers other machines of the network. */
export interface ServidorHttp {
  /** Fails in words for the user when the port can't be opened. */
  escuchar(opciones: OpcionesServidorHttp): Promise<ServidorAbierto>
  /** The IPv4 addresses by which others may reach this machine. */
  direcciones(): Promise<string[]>
}
