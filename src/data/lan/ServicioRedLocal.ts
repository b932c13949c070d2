import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { leerObjeto } from '#data/database/valores'
import { guardarCifrado, leerCifrado } from '#data/secure/AlmacenCifrado'
import { plataforma } from '#platform/Plataforma'
import {
  type ConfigRedLocal,
  configAJson,
  configDesdeJson,
  configInicial,
  generarClaveLan,
  type OrigenOperacion,
  origenDeConfig,
} from './ConfigRedLocal'
import { anotarLoAnterior } from './diario'

declare module '#registry' {
  interface Servicios {
    ServicioRedLocal: ServicioRedLocal
  }
}

const CLAVE = 'red_local.config_v1'
const CLAVE_EQUIPO = 'red_local.equipo_id_v1'

/** Whether others of the network can be served from here. */
export const puedeSerServidor = () => plataforma().servidorHttp !== undefined

/** The name of this installation among the stations, made when it is first needed. */
async function asegurarEquipoId(): Promise<string> {
  const { preferencias } = plataforma()
  const guardado = String(preferencias.leer(CLAVE_EQUIPO) ?? '').trim()
  if (guardado) return guardado
  const nuevo = nuevoUuid()
  await preferencias.guardar(CLAVE_EQUIPO, nuevo)
  return nuevo
}

/** How this device is linked with the others of the shop. Whoever needs it reads it at the moment of use. */
export class ServicioRedLocal {
  config = configInicial
  cargada = false

  constructor() {
    makeAutoObservable(this, { config: observableRef }, { autoBind: true })
  }

  get origenActual(): OrigenOperacion {
    return origenDeConfig(this.config, puedeSerServidor())
  }

  async cargar(): Promise<void> {
    const equipoId = await asegurarEquipoId()
    let config = configInicial
    try {
      // Sealed, because the key of the network stands in it.
      config = configDesdeJson(leerObjeto(JSON.parse((await leerCifrado(CLAVE, CLAVE)) ?? '{}')))
    } catch {
      // An unreadable one is as good as none.
    }
    runInAction(() => {
      this.config = {
        ...config,
        equipoId: config.equipoId.trim() ? config.equipoId : equipoId,
        // A station has its server's key, or none.
        claveLan:
          config.claveLan.trim() || config.modo === 'estacionLan' ? config.claveLan : generarClaveLan(),
      }
      this.cargada = true
    })
  }

  async guardar(config: ConfigRedLocal): Promise<void> {
    const nueva = { ...config, equipoId: config.equipoId.trim() || (await asegurarEquipoId()) }
    await guardarCifrado(CLAVE, JSON.stringify(configAJson(nueva)), CLAVE)
    runInAction(() => {
      this.config = nueva
    })
    const base = baseLocalAbierta()
    if (base && nueva.modo !== 'nubeDirecto') await anotarLoAnterior(base, this.origenActual)
  }
}
