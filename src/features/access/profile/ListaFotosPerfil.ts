/*
 * Keeps a configuration record for each user with the address of his picture. The record's id is
 * derived from his number, so `urlDe` and `fijarUrl` reach the same record on whichever device
 * they run.
 */
import { uuidDeNombre } from '#data/database/ids'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { RegistrosConfiguracion } from '#data/records/RegistrosConfiguracion'
import { obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaFotosPerfil: ListaFotosPerfil
  }
}

const COLUMNAS = { url: columna.texto() }

/** The picture of everybody who works in the business with an account, as the cloud has it. */
class ListaFotosPerfil extends RegistrosConfiguracion<RegistroDe<typeof COLUMNAS>> {
  constructor() {
    super({
      entrada: 'perfil.foto',
      tipo: 'foto_perfil',
      titulo: 'Foto de perfil',
      nombre: () => 'Foto de perfil',
      ...describir(COLUMNAS),
    })
  }

  urlDe(idUsuario: number): string {
    return this.porUuid(uuidDe(idUsuario))?.url ?? ''
  }

  async fijarUrl(idUsuario: number, url: string): Promise<void> {
    // Without this wait an existing record could look absent, and a blank one would be built in
    // its place.
    await this.carga
    const visto = this.porUuid(uuidDe(idUsuario))
    // Starts from the record already seen, so its other fields stay, and passes that one along as
    // the earlier state.
    await this.guardar({ ...(visto ?? this.nuevo({})), idUuid: uuidDe(idUsuario), url }, visto)
  }
}

/** The same one on every device. */
const uuidDe = (idUsuario: number) => uuidDeNombre(`tiendorapv:foto_perfil:${idUsuario}`)

export const fotosPerfil = () => obtener('ListaFotosPerfil', () => new ListaFotosPerfil())
