import { makeAutoObservable, runInAction } from 'mobx'
import { faltaLlave, guardarCifrado, leerCifrados, reponerLlave } from '#data/secure/AlmacenCifrado'
import { siSellado } from '#data/secure/colaSegura'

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
  negociosCuenta: 'acceso.negocios_cuenta',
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
  /** JSON of an account with several businesses, and which they are. */
  negociosCuenta = ''
  /** What is known about this device can't be opened: only its account leads in. */
  sellado = false

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true })
  }

  /** Somebody has set this device up before; it doesn't simply open for whoever starts it. */
  get configurado() {
    return this.sellado || this.tieneClaveLocal || this.cuentaLigada !== ''
  }

  async cargar(): Promise<void> {
    const leidos = await leerCifrados(
      nombres.map(nombre => CLAVES[nombre]),
      String,
    ).catch(siSellado(undefined))
    // Nobody had locked this device: what else was sealed is lost, and the shop goes on.
    if (leidos && (await faltaLlave())) await reponerLlave()
    runInAction(() => {
      this.sellado = !leidos
      if (!leidos) return
      nombres.forEach((nombre, i) => {
        const texto = leidos[i] ?? ''
        Object.assign(this, {
          [nombre]: typeof this[nombre] === 'boolean' ? ['1', 'true'].includes(texto) : texto,
        })
      })
    })
  }

  /** Somebody signed in with an account: the device is his again. */
  async abrirSellado(): Promise<void> {
    if (!this.sellado) return
    await reponerLlave()
    runInAction(() => {
      this.sellado = false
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
