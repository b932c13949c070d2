/*
 * Helpers for tests that print: one empties the registry and sets up a test platform with
 * preferences, the other opens PDF bytes and gives the text and size of each page. Run the first
 * before code that looks up either.
 */
import { abrirPdf, textoDePagina } from '#business/paper/lector'
import type { Ajustes } from '#data/settings/ajustes'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { registrar, vaciarRegistro } from '#registry'

/** For tests: a shop that prints, with these preferences. */
export async function tiendaDePrueba(ajustes: Partial<Ajustes> = {}) {
  vaciarRegistro()
  const plataforma = await plataformaDePrueba()
  instalarPlataforma(plataforma)
  const preferencias = registrar('PreferenciasApp', new PreferenciasApp())
  await preferencias.cambiar(ajustes)
  return { plataforma, preferencias }
}

/** For tests: what stands on each page. */
export async function leerPdf(bytes: Uint8Array): Promise<{ texto: string; ancho: number; alto: number }[]> {
  const { pdf, cerrar } = await abrirPdf(bytes)
  const paginas = []
  for (let numero = 1; numero <= pdf.numPages; numero++) {
    const pagina = await pdf.getPage(numero)
    // At scale 1 the size is in PDF points, 72 to the inch for an ordinary page, so 80 mm is about
    // 227.
    const { width: ancho, height: alto } = pagina.getViewport({ scale: 1 })
    paginas.push({ ancho, alto, texto: await textoDePagina(pagina) })
  }
  cerrar()
  return paginas
}
