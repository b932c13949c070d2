/*
 * Turns one given address, or else the environment, into the set of cloud addresses the program
 * uses, and starts live channels and Google sign-ins. The constructor reads the environment once,
 * so later changes to it have no effect on an existing object. What isn't configured ends as an
 * empty text, after fallbacks for some of the addresses.
 */
import { esNubeDePrueba, googleDePrueba } from '../google'
import type { CanalVivo, DireccionesNube, IdentidadGoogle, PuertoNube } from '../PuertoNube'
import { abrirCanalNode } from './CanalVivoNode'
import { type ClienteGoogle, EntradaGoogle, googleReal } from './EntradaGoogle'

/**
 * Drops a single slash at the end, so that paths can be appended with their own; undefined gives
 * an empty text.
 */
const sinBarra = (url = '') => url.trim().replace(/\/$/, '')

/** The cloud as the settings of this machine have it. */
export class NubeNode implements PuertoNube {
  readonly direcciones: DireccionesNube
  private google?: ClienteGoogle

  /** `dada` is the address of one server that is all of it, as the stand-in is. */
  constructor(dada = '', env: Record<string, string | undefined> = process.env) {
    const login = sinBarra(dada || env.TIENDORA_URL_LOGIN)
    const cliente = env.TIENDORA_GOOGLE_CLIENTE?.trim()
    // A configured client wins over the test one. With neither, the field stays undefined,
    // `google` is false below and a sign-in throws.
    if (esNubeDePrueba(login) && !cliente)
      this.google = {
        cliente: googleDePrueba.cliente,
        autorizar: login + googleDePrueba.ruta,
        canjear: `${login}${googleDePrueba.ruta}/canje`,
      }
    else if (cliente) this.google = { cliente, secreto: env.TIENDORA_GOOGLE_SECRETO, ...googleReal }
    // The stand-in draws maps, too.
    const local = esNubeDePrueba(login) ? login : ''
    // The || lets a blank variable fall through as a missing one does: with only the login address
    // set, api takes it over, while storage stays empty.
    this.direcciones = {
      login,
      api: sinBarra(dada || env.TIENDORA_URL_API) || login,
      storage: sinBarra(dada || env.TIENDORA_URL_STORAGE),
      google: Boolean(login && this.google),
      legal: sinBarra(env.TIENDORA_URL_LEGAL),
      cuenta: sinBarra(env.TIENDORA_URL_CUENTA),
      mapa: sinBarra(env.TIENDORA_URL_MAPA) || (local && `${local}/mapas/tile/{z}/{y}/{x}`),
      autorMapa: env.TIENDORA_AUTOR_MAPA?.trim() ?? '',
      lugares: sinBarra(env.TIENDORA_URL_LUGARES) || (local && `${local}/lugares`),
      llegar: sinBarra(env.TIENDORA_URL_LLEGAR) || local,
      ayudaWeb: sinBarra(env.TIENDORA_URL_AYUDA),
      chatSoporte: sinBarra(env.TIENDORA_URL_CHAT),
      telefonoSoporte: env.TIENDORA_TELEFONO_SOPORTE?.trim() ?? '',
      correoSoporte: env.TIENDORA_CORREO_SOPORTE?.trim() ?? '',
    }
  }

  abrirCanal(url: string): Promise<CanalVivo> {
    return abrirCanalNode(url)
  }

  /**
   * The attempt is started before its address is opened. When `abrir` answers false it is
   * cancelled, and the caller gets undefined instead of an error.
   */
  async entrarConGoogle(abrir: (url: string) => Promise<boolean>): Promise<IdentidadGoogle | undefined> {
    const entrada = this.empezarGoogle()
    if (await abrir(await entrada.iniciar())) return entrada.terminar()
    entrada.cancelar()
    return undefined
  }

  empezarGoogle(): EntradaGoogle {
    if (!this.google) throw new Error('Este equipo no tiene configurado el acceso con Google.')
    return new EntradaGoogle(this.google)
  }
}
