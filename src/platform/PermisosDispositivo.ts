declare module '#app/registry' {
  interface Servicios {
    PermisosDispositivo: PermisosDispositivo
  }
}

/** What the user allows this program to use on the device: camera, location, notices. */
export interface PermisosDispositivo {
  /** Asks for what a module needs, with an explanation first. True when all of it is granted. */
  asegurarPermisosModulo(clave: string, titulo: string): Promise<boolean>
}
