import { makeAutoObservable, observable, reaction } from 'mobx'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { leerLista } from '#data/database/valores'
import { asegurarPermiso } from '#features/settings/puertas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { tienePermiso } from '#nav/access/permisos'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional, obtener } from '#registry'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'
import { obtenerListaUbicaciones } from '../ListaUbicaciones'
import { traerUbicaciones } from '../traerUbicaciones'
import { estaEnLinea, ultimoReporte } from './presencia'

declare module '#registry' {
  interface Servicios {
    VigiaSenal: VigiaSenal
  }
}

const CLAVE = 'monitoreo_avisar_en_linea_ids'
const RUTA = '/crm-monitoreo'
const MINUTO = 60_000
/** `calma`: a signal that comes and goes is told once in a while. */
const AVISOS = {
  perdida: { titulo: 'Monitoreo · sin señal', tono: 'aviso', segundos: 6, calma: 120_000 },
  regreso: { titulo: 'Monitoreo', tono: 'exito', segundos: 4, calma: 45_000 },
} as const

/** Tells when somebody loses the signal, or has it again: of those whom this device's user chose. */
export class VigiaSenal {
  elegidas = observable.set<string>()
  #enLinea = new Map<string, boolean>()
  #avisadas = new Map<string, number>()
  readonly alCerrar: () => void

  constructor() {
    makeAutoObservable(this, { elegidas: false, alCerrar: false }, { autoBind: true })
    // Each business has people of its own.
    this.alCerrar = reaction(
      () => buscarOpcional('BaseLocal')?.claveEmpresa,
      () => this.elegidas.replace(leerLista(plataforma().preferencias.leer(CLAVE)).map(String)),
      { fireImmediately: true },
    )
  }

  /** From now on, whatever page is open. */
  iniciar(): () => void {
    const reloj = setInterval(() => void this.mirar(), MINUTO)
    void this.mirar()
    return () => clearInterval(reloj)
  }

  private async mirar() {
    // They were chosen on this device, where somebody else may be signed in by now.
    if (!this.elegidas.size || !moduloEnUso('monitoreo') || !tienePermiso('mod.monitoreo')) return
    // Without an answer nobody knows who is silent.
    if (await traerUbicaciones().catch(() => false)) this.revisar()
  }

  async elegir(persona: string, si: boolean): Promise<void> {
    if (si) this.elegidas.add(persona)
    else this.elegidas.delete(persona)
    await plataforma().preferencias.guardar(CLAVE, [...this.elegidas])
    // He looks elsewhere when it happens; who has refused them for good is told in the program alone.
    if (si && (await plataforma().permisos.estado('notificaciones')) === 'negado')
      await asegurarPermiso('notificaciones')
  }

  /** The first look only learns how things stand. */
  revisar() {
    const [lista, personas] = [obtenerListaUbicaciones(), obtenerListaUsuarios()]
    for (const { idUuid, nombre } of personas.activos) {
      const vivo = lista.vivoDe(idUuid)
      if (!vivo) continue
      const [antes, ahora] = [this.#enLinea.get(idUuid), estaEnLinea(vivo)]
      this.#enLinea.set(idUuid, ahora)
      if (antes === undefined || antes === ahora || !this.elegidas.has(idUuid)) continue
      if (ahora) this.avisar(idUuid, 'regreso', `${nombre} está nuevamente en línea`)
      else {
        // Who signs out says so: nobody need look for him.
        const que = vivo.compartiendo ? 'sin señal GPS' : 'dejó de compartir su ubicación'
        this.avisar(idUuid, 'perdida', `${nombre} ${que} · última ${ultimoReporte(vivo)}`)
      }
    }
  }

  private avisar(persona: string, que: keyof typeof AVISOS, cuerpo: string) {
    const { calma, titulo, ...comoSeVe } = AVISOS[que]
    const clave = `${que}.${persona}`
    const ahora = performance.now()
    if (ahora - (this.#avisadas.get(clave) ?? Number.NEGATIVE_INFINITY) < calma) return
    this.#avisadas.set(clave, ahora)
    mostrarBannerAviso({ titulo, mensaje: cuerpo, ...comoSeVe })
    void plataforma().notificaciones.mostrar({ clave: `monitoreo.${persona}`, titulo, cuerpo, ruta: RUTA })
  }
}

export const obtenerVigiaSenal = (): VigiaSenal => obtener('VigiaSenal', () => new VigiaSenal())
