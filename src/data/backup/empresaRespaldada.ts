import { exigirBase } from '#data/database/BaseLocal'
import { isoLocal } from '#data/database/tiempo'
import { leerJson, leerObjeto, textoONulo } from '#data/database/valores'
import { rutaMedia } from '#data/media/MediaLocalStore'
import { aBase64, deBase64 } from '#data/secure/base64'
import { ajustesDeEmpresa, empresaDeAjustes, leerEmpresa } from '#data/settings/Empresa'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional } from '#registry'

/** In the file they are a row like any other, of a table that no cloud has. */
export const TABLA_EMPRESA = 'sync_hecho'
const FILA = { tabla: 'respaldo', id: 'empresa' }

const logoPropio = () => buscarOpcional('MediaLocalStore')?.entrada('logo', 'negocio')

/** What documents print of the business, website, accounts and logo: this device keeps them outside its database. */
export async function empresaParaRespaldo(): Promise<string[]> {
  const preferencias = buscarOpcional('PreferenciasApp')
  if (!preferencias) return []
  const logo = logoPropio()
  const bytes = logo && (await plataforma().archivos.leer(rutaMedia(logo)))
  const json = {
    ...empresaDeAjustes(preferencias),
    ...(bytes && { logo: aBase64(bytes), urlNube: logo.urlNube }),
  }
  return [JSON.stringify({ ...FILA, json: JSON.stringify(json), updatedAt: isoLocal() })]
}

/** Takes them out of a restored database again; at the next start, where the program closed before it got there. */
export async function reponerEmpresa(): Promise<void> {
  const base = exigirBase()
  const donde = [FILA.tabla, FILA.id]
  const [fila] = await base.consultar('SELECT json FROM sync_hecho WHERE tabla = ? AND id = ?', donde)
  if (!fila) return
  try {
    await reponer(leerObjeto(leerJson(fila.json)))
  } finally {
    // The user is told what failed. What he writes himself then holds.
    await base.ejecutar('DELETE FROM sync_hecho WHERE tabla = ? AND id = ?', donde)
  }
}

async function reponer(json: Record<string, unknown>) {
  const medios = buscarOpcional('MediaLocalStore')
  const logo = deBase64(String(json.logo ?? ''))
  if (medios && logo?.length) {
    await medios.guardarMedioLocal('logo', 'negocio', 'png', logo)
    const url = textoONulo(json.urlNube)
    if (url) await medios.anotarEnNube(logoPropio()!, url)
  }
  await buscarOpcional('PreferenciasApp')?.cambiar(ajustesDeEmpresa(leerEmpresa(json)))
}
