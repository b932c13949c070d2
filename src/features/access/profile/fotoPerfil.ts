/** Everybody has a picture of his own. With an account it is on all his devices, also without internet. */
import { when } from 'mobx'
import { archivosNegocio } from '#data/media/archivosNegocio'
import { bajarImagen } from '#data/media/bajarImagen'
import { rutaMedia } from '#data/media/MediaLocalStore'
import { medioPorSubir } from '#data/media/medioPorSubir'
import type { MedioPorSubir } from '#data/media/SincronizadorMedia'
import { traerMedio } from '#data/media/traerMedio'
import { buscar, buscarOpcional } from '#registry'
import { fotosPerfil } from './ListaFotosPerfil'

const PREFIJO = 'usuario'

export const fotoDe = (idUsuario: number) =>
  buscar('MediaLocalStore').entrada('perfil', `${PREFIJO}${idUsuario}`)

export async function guardarFotoPropia(bytes: Uint8Array): Promise<void> {
  const { idUsuario } = buscar('EstadoSesion').usuarioActual
  await buscar('MediaLocalStore').guardarMedioLocal('perfil', `${PREFIJO}${idUsuario}`, 'jpg', bytes)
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

/** Chosen on another device. */
export async function traerFoto(idUsuario: number, url: string): Promise<void> {
  if (url)
    await traerMedio({ categoria: 'perfil', idRecurso: `${PREFIJO}${idUsuario}`, extension: 'jpg', url })
}

/** Whoever has none yet begins with Google's, or with that which he had here before he made his account. */
export async function estrenarFoto({ urlGoogle = '', cuentaNueva = false } = {}): Promise<void> {
  const yo = buscar('EstadoSesion').usuarioActual.idUsuario
  // Until the cloud has told what it has, he may have chosen one on another device.
  const nube = buscarOpcional('ServicioSincronizacion')
  if (nube) await when(() => nube.ultimaDescarga !== undefined)
  await fotosPerfil().carga
  const leFalta = () =>
    buscar('EstadoSesion').usuarioActual.idUsuario === yo && !fotoDe(yo) && !fotosPerfil().urlDe(yo)
  if (!leFalta()) return
  const deAntes = cuentaNueva && fotoDe(0)
  const bytes = deAntes ? await archivosNegocio().leer(rutaMedia(deAntes)) : await bajarImagen(urlGoogle)
  // While it was on its way he may have chosen one, or somebody else has come in.
  if (bytes && leFalta()) await guardarFotoPropia(bytes)
}
