/*
 * Keeps the licences as cloud records and the passwords of their accounts apart from them, in the
 * encrypted store. The two are tied only by the licence's UUID, so whatever removes a licence must
 * go through `borrar` to take its password along.
 */
import { describir } from '#data/records/columna'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { borrarCifrado, guardarCifrado, leerCifrado } from '#data/secure/AlmacenCifrado'
import { obtener } from '#registry'
import { COLUMNAS_LICENCIA, type Licencia, tituloLicencia } from './Licencia'

declare module '#registry' {
  interface Servicios {
    ListaLicencias: ListaLicencias
  }
}

const sellada = ({ idUuid }: Pick<Licencia, 'idUuid'>) => `licencia.${idUuid}`

class ListaLicencias extends RegistrosNube<Licencia> {
  constructor() {
    super({
      tabla: 'licencias',
      aparte: 'licencia',
      tipo: 'licencia',
      titulo: 'Licencia',
      nombre: tituloLicencia,
      sinNumero: true,
      ...describir(COLUMNAS_LICENCIA),
    })
  }

  /**
   * The records go first: if that fails, the passwords are still there for the licences that
   * remain.
   */
  override async borrar(licencias: readonly Licencia[]): Promise<void> {
    await super.borrar(licencias)
    for (const licencia of licencias) await borrarCifrado(sellada(licencia))
  }

  /** Of its account. It is sealed on the device on which it was typed, and nowhere else. */
  async contrasenaDe(licencia: Pick<Licencia, 'idUuid'>): Promise<string> {
    return (await leerCifrado(sellada(licencia))) ?? ''
  }

  /**
   * An empty password removes the stored entry, and `contrasenaDe` then gives an empty text, as it
   * does for one never typed.
   */
  guardarContrasena(licencia: Pick<Licencia, 'idUuid'>, contrasena: string): Promise<void> {
    return contrasena ? guardarCifrado(sellada(licencia), contrasena) : borrarCifrado(sellada(licencia))
  }
}

export const obtenerLicencias = (): ListaLicencias => obtener('ListaLicencias', () => new ListaLicencias())

/** How many there are, for their tile. */
export const contarLicencias = (): number => obtenerLicencias().todos.filter(({ oculto }) => !oculto).length
