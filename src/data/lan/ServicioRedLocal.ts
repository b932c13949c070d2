import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { idDispositivo } from '#data/cloud/idDispositivo'
import { baseLocalAbierta } from '#data/database/BaseLocal'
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
import { negocioDeAqui } from './negocioRed'

declare module '#registry' {
  interface Servicios {
    ServicioRedLocal: ServicioRedLocal
  }
}

const CLAVE = 'red_local.config_v1'
const CLAVE_EQUIPO = 'red_local.equipo_id_v1'

/** Whether others of the network can be served from here. */
export const puedeSerServidor = () => plataforma().servidorHttp !== undefined

/** The name of this installation among the stations: the one that the cloud knows, so that both mean the same drawer. */
async function asegurarEquipoId(): Promise<string> {
  const { preferencias } = plataforma()
  const guardado = String(preferencias.leer(CLAVE_EQUIPO) ?? '').trim()
  if (guardado) return guardado
  const nuevo = await idDispositivo()
  await preferencias.guardar(CLAVE_EQUIPO, nuevo)
  return nuevo
}

/**
 * How this device is linked with the others of the shop. Whoever needs it reads it at the moment of use: the network
 * belongs to the business, and another one that comes in works by itself.
 */
export class ServicioRedLocal {
  cargada = false
  private guardada = configInicial
  /** For any other business. */
  private sinRed = configInicial

  constructor() {
    makeAutoObservable<this, 'guardada' | 'sinRed'>(
      this,
      { guardada: observableRef, sinRed: observableRef },
      { autoBind: true },
    )
  }

  get config(): ConfigRedLocal {
    const { negocio = '', modo } = this.guardada
    // Of a station that gets an account its server decides whether it is the shop's.
    const vale = negocio === negocioDeAqui() || (negocio === '' && modo === 'estacionLan')
    return vale ? this.guardada : this.sinRed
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
    const nueva = {
      ...config,
      equipoId: config.equipoId.trim() ? config.equipoId : equipoId,
      // A station has its server's key, or none.
      claveLan: config.claveLan.trim() || config.modo === 'estacionLan' ? config.claveLan : generarClaveLan(),
    }
    if (config.modo !== 'nubeDirecto' && config.negocio === undefined)
      await this.escribir({ ...nueva, negocio: negocioDeAqui() })
    else this.fijar(nueva)
    runInAction(() => {
      this.cargada = true
    })
  }

  async guardar(config: ConfigRedLocal): Promise<void> {
    const equipoId = config.equipoId.trim() || (await asegurarEquipoId())
    const nueva = { ...config, equipoId, negocio: negocioDeAqui() }
    const base = nueva.modo === 'nubeDirecto' ? undefined : baseLocalAbierta()
    const anotar = () => base && anotarLoAnterior(base, origenDeConfig(nueva, puedeSerServidor()))
    // Years of it take a while; what is done until the network is on comes after them.
    await anotar()
    await this.escribir(nueva)
    await anotar()
  }

  /** Another shop's data are about to come in. */
  async dejar(): Promise<void> {
    if (this.config.modo !== 'nubeDirecto') await this.escribir({ ...this.config, modo: 'nubeDirecto' })
  }

  /** The shop's work goes on under an account, and so does its network. */
  async seguirCon(negocio: string): Promise<void> {
    if (!this.guardada.negocio) await this.escribir({ ...this.guardada, negocio })
  }

  private async escribir(config: ConfigRedLocal) {
    await guardarCifrado(CLAVE, JSON.stringify(configAJson(config)), CLAVE)
    this.fijar(config)
  }

  private fijar(config: ConfigRedLocal) {
    const { equipoId, nombreEquipo } = config
    this.guardada = config
    this.sinRed = { ...configInicial, equipoId, nombreEquipo, claveLan: generarClaveLan() }
  }
}
