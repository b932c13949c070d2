import { makeAutoObservable, runInAction } from 'mobx'
import { guardarCifrado, leerCifrado } from '#data/secure/AlmacenCifrado'

declare module '#registry' {
  interface Servicios {
    EstadoAcceso: EstadoAcceso
  }
}

const CLAVES = {
  tieneUsuarios: 'acceso.tiene_usuarios',
  tieneClaveLocal: 'acceso.tiene_clave_local',
  nombreNegocio: 'acceso.nombre_negocio',
  cuentaLigada: 'acceso.cuenta_ligada',
  ultimoTenantLocal: 'acceso.ultimo_tenant_local',
  trabajoAparte: 'acceso.gratis_encapsulado',
} as const

type HechosAcceso = Pick<EstadoAcceso, keyof typeof CLAVES>
type NombreHecho = keyof HechosAcceso
const nombres = Object.keys(CLAVES) as NombreHecho[]

/** Lasting facts about this device that decide who may open it: its people, its own PIN, the account it belongs to. */
export class EstadoAcceso {
  /** Sellers with a name and PIN of their own work here. */
  tieneUsuarios = false
  /** The device opens with a PIN. */
  tieneClaveLocal = false
  nombreNegocio = ''
  /** Business key of the linked cloud account; it names the database file. */
  cuentaLigada = ''
  ultimoTenantLocal = ''
  /** Work done without an account waits in a database of its own. */
  trabajoAparte = false

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true })
  }

  /** Somebody has set this device up before; it doesn't simply open for whoever starts it. */
  get configurado() {
    return this.tieneClaveLocal || this.cuentaLigada !== ''
  }

  async cargar(): Promise<void> {
    const leidos = await Promise.all(
      nombres.map(nombre => leerCifrado(CLAVES[nombre], CLAVES[nombre], String)),
    )
    runInAction(() => {
      nombres.forEach((nombre, i) => {
        const texto = leidos[i] ?? ''
        Object.assign(this, {
          [nombre]: typeof this[nombre] === 'boolean' ? ['1', 'true'].includes(texto) : texto,
        })
      })
    })
  }

  /** On screen at once; ends when all of it is stored. */
  async fijar(hechos: Partial<HechosAcceso>): Promise<void> {
    runInAction(() => Object.assign(this, hechos))
    for (const nombre of nombres) {
      const valor = hechos[nombre]
      if (valor === undefined) continue
      await guardarCifrado(
        CLAVES[nombre],
        typeof valor === 'boolean' ? (valor ? '1' : '0') : valor,
        CLAVES[nombre],
      )
    }
  }
}
