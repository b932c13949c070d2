/** Everybody has a picture of his own. With an account it is on all his devices, also without internet. */
import { when } from 'mobx'
import { urlMedio } from '#data/cloud/urls'
import { bajarImagen } from '#data/media/bajarImagen'
import { rutaMedia } from '#data/media/MediaLocalStore'
import { subirMedio } from '#data/media/subirMedio'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional } from '#registry'
import { fotosPerfil } from './ListaFotosPerfil'

const PREFIJO = 'usuario'

export const fotoDe = (idUsuario: number) =>
  buscar('MediaLocalStore').entrada('perfil', `${PREFIJO}${idUsuario}`)

const guardar = (idUsuario: number, bytes: Uint8Array) =>
  buscar('MediaLocalStore').guardarMedioLocal('perfil', `${PREFIJO}${idUsuario}`, 'jpg', bytes)

export async function guardarFotoPropia(bytes: Uint8Array): Promise<void> {
  await guardar(buscar('EstadoSesion').usuarioActual.idUsuario, bytes)
  void subirFotosPerfil()
}

/** Sellers, and an owner without an account, are known on this device only. */
export async function subirFotosPerfil(): Promise<void> {
  if (!buscar('EstadoSesion').token) return
  const medios = buscar('MediaLocalStore')
  for (const entrada of medios.pendientes('perfil')) {
    const idUsuario = Number(entrada.idRecurso.slice(PREFIJO.length))
    const bytes = idUsuario > 0 && (await plataforma().archivos.leer(rutaMedia(entrada)))
    const token = bytes && (await subirMedio({ nombre: 'perfil.jpg', tipo: 'image/jpeg', bytes }))
    if (!token) continue
    await medios.anotarEnNube(entrada, urlMedio(token))
    await fotosPerfil().fijarUrl(idUsuario, urlMedio(token))
  }
}

/** Chosen on another device. One that waits here is newer. */
export async function traerFoto(idUsuario: number, url: string): Promise<void> {
  const actual = fotoDe(idUsuario)
  if (!url || actual?.urlNube === url || actual?.estado === 'pendiente_nube') return
  const bytes = await bajarImagen(url)
  if (!bytes) return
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
  const bytes = deAntes ? await plataforma().archivos.leer(rutaMedia(deAntes)) : await bajarImagen(urlGoogle)
  if (bytes) await guardarFotoPropia(bytes)
}
