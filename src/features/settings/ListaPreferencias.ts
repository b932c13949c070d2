import { uuidDeNombre } from '#data/database/ids'
import { leerObjeto } from '#data/database/valores'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { RegistrosConfiguracion } from '#data/records/RegistrosConfiguracion'
import { buscar, obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaPreferencias: ListaPreferencias
  }
}

const COLUMNAS = {
  usuario: columna.texto(),
  valores: { leer: leerObjeto, escribir: (valores: unknown) => valores },
}

/** The same row on every device. */
const uuidDe = (usuario: string) => uuidDeNombre(`tiendorapv:preferencias:${usuario}`)

/**
 * How employees like their screens, each in an entry of her own: of settings the cloud takes none from them. It holds only what she has
 * changed herself, as a till is shared.
 */
class ListaPreferencias extends RegistrosConfiguracion<RegistroDe<typeof COLUMNAS>> {
  constructor() {
    super({
      entrada: 'persona.preferencias',
      tipo: 'preferencias_persona',
      titulo: 'Tus preferencias',
      nombre: ({ usuario }) => usuario,
      sinNumero: true,
      ...describir(COLUMNAS),
    })
  }

  /** Of whoever is signed in with an account of his own. */
  get propias(): Readonly<Record<string, unknown>> | undefined {
    const { cuentaPropia, usuarioActual } = buscar('EstadoSesion')
    return cuentaPropia && this.cargada ? this.porUuid(uuidDe(usuarioActual.usuario))?.valores : undefined
  }

  async cambiar(cambios: Readonly<Record<string, unknown>>): Promise<void> {
    await this.carga
    const { cuentaPropia, usuarioActual } = buscar('EstadoSesion')
    if (!cuentaPropia) return
    const idUuid = uuidDe(usuarioActual.usuario)
    const visto = this.porUuid(idUuid)
    const { usuario, valores } = visto ?? { usuario: usuarioActual.usuario, valores: {} }
    await this.guardar({ idUuid, usuario, valores: { ...valores, ...cambios } }, visto)
  }
}

export const preferenciasPersona = () => obtener('ListaPreferencias', () => new ListaPreferencias())
