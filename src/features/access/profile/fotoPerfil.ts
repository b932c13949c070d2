/** Everybody has a picture of his own. With an account it is on all his devices, also without internet. */
import { when } from 'mobx'
import { archivosNegocio } from '#data/media/archivosNegocio'
import { bajarImagen } from '#data/media/bajarImagen'
import { rutaMedia } from '#data/media/MediaLocalStore'
import { medioPorSubir } from '#data/media/medioPorSubir'
import type { MedioPorSubir } from '#data/media/SincronizadorMedia'
import { negocioEnUso } from '#data/settings/PreferenciasNegocio'
import { buscar, buscarOpcional } from '#registry'
import { fotosPerfil } from './ListaFotosPerfil'

const PREFIJO = 'usuario'

export const fotoDe = (idUsuario: number) =>
  buscar('MediaLocalStore').entrada('perfil', `${PREFIJO}${idUsuario}`)

const guardar = (idUsuario: number, bytes: Uint8Array) =>
  buscar('MediaLocalStore').guardarMedioLocal('perfil', `${PREFIJO}${idUsuario}`, 'jpg', bytes)

export async function guardarFotoPropia(bytes: Uint8Array): Promise<void> {
  await guardar(buscar('EstadoSesion').usuarioActual.idUsuario, bytes)
  void buscarOpcional('SincronizadorMedia')?.subir()
}

/** Sellers, and an owner without an account, are known on this device only. */
export async function fotosPerfilPorSubir(): Promise<MedioPorSubir[]> {
  return buscar('MediaLocalStore')
    .pendientes('perfil')
    .map(entrada => ({ entrada, idUsuario: Number(entrada.idRecurso.slice(PREFIJO.length)) }))
    .filter(({ idUsuario }) => idUsuario > 0)
    .map(({ entrada, idUsuario }) =>
      medioPorSubir(entrada, {
        titulo: 'Foto de perfil',
        alSubir: url => fotosPerfil().fijarUrl(idUsuario, url),
      }),
    )
}

/** Chosen on another device. One that waits here is newer. */
export async function traerFoto(idUsuario: number, url: string): Promise<void> {
  const actual = fotoDe(idUsuario)
  if (!url || actual?.urlNube === url || actual?.estado === 'pendiente_nube') return
  const negocio = negocioEnUso()
  const bytes = await bajarImagen(url)
  // Another business may have come in while it was on its way.
  if (!bytes || negocio !== negocioEnUso()) return
  await guardar(idUsuario, bytes)
  await buscar('MediaLocalStore').anotarEnNube(fotoDe(idUsuario)!, url)
}

/** Whoever has none yet begins with Google's, or with that which he had here before he made his account. */
export async function estrenarFoto({ urlGoogle = '', cuentaNueva = false } = {}): Promise<void> {
  const yo = buscar('EstadoSesion').usuarioActual.idUsuario
  // Until the cloud has told what it has, he may have chosen one on another device.
  const nube = buscarOpcional('ServicioSincronizacion')
  if (nube) await when(() => nube.ultimaDescarga !== undefined)
  await fotosPerfil().carga
  const sigue = buscar('EstadoSesion').usuarioActual.idUsuario === yo
  if (!sigue || fotoDe(yo) || fotosPerfil().urlDe(yo)) return
  const deAntes = cuentaNueva && fotoDe(0)
  const bytes = deAntes ? await archivosNegocio().leer(rutaMedia(deAntes)) : await bajarImagen(urlGoogle)
  if (bytes) await guardarFotoPropia(bytes)
}
