import { compareStructural, reaction } from 'mobx'
import { leerLista, leerTexto } from '#data/database/valores'
import { leerPuerto } from '#data/lan/ConfigRedLocal'
import { esAdministrador } from '#nav/access/permisos'
import { buscar, buscarOpcional } from '#registry'

const AJUSTE = 'servidor_local'

export interface ServidorConocido {
  nombre: string
  host: string
  puerto: number
}

/** The shop's server as the account tells of it, so that nobody copies an address by hand. Its key never travels. */
export function servidorConocido(): ServidorConocido | undefined {
  const { nombre, ips, puerto } = buscarOpcional('ConfiguracionNegocio')?.valorDe(AJUSTE) ?? {}
  const [host] = leerLista(ips)
  return host ? { nombre: leerTexto(nombre), host: leerTexto(host), puerto: leerPuerto(puerto) } : undefined
}

/** Lets the other devices of the business know where this one serves them, and when it does so no more. */
export function compartirServidor(): void {
  const [servidor, red] = [buscar('ServidorLocalLan'), buscar('ServicioRedLocal')]
  const configuracion = buscar('ConfiguracionNegocio')
  reaction(
    () => {
      const puede = buscar('EstadoSesion').token && esAdministrador()
      if (!puede || !configuracion.cargada) return undefined
      const { equipoId: equipo, nombreEquipo: nombre } = red.config
      const { escuchando, ips, puertoActivo: puerto } = servidor
      return { equipo, nombre, ips: escuchando ? [...ips] : [], puerto }
    },
    ahora => {
      const compartido = configuracion.valorDe(AJUSTE)
      const hay = ahora?.ips.length || compartido?.equipo === ahora?.equipo
      if (ahora && hay && !compareStructural({ ...compartido, ...ahora }, compartido))
        // Somebody else may have come in meanwhile: whoever runs the shop tells it next time.
        void configuracion.fijar(AJUSTE, ahora).catch(anotar)
    },
    { equals: compareStructural, fireImmediately: true },
  )
}

const anotar = (traza: unknown) =>
  buscarOpcional('ConsolaSistema')?.logWarn({
    fuente: 'Red local',
    mensaje: 'Los demás equipos aún no saben dónde está el servidor',
    traza,
  })
