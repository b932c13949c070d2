import { formatoRollo, logoNegocioPdf } from '#business/paper/base'
import { dibujarPaginas } from '#business/paper/lector'
import { type Pieza, paginaUnica } from '#business/paper/motor'
import type { Ajustes } from '#data/settings/ajustes'
import {
  type Bloque,
  bandasImagen,
  cierreTicket,
  comandosCabeza,
  type FamiliaCabeza,
  iniciar,
  puntosPorLinea,
  umbralIntensidad,
} from './escpos'
import { autocorteEfectivo } from './impresora'

const PUNTOS_POR_MM = 8

/** The printed lines of every page, between the margins of the printer. */
async function bandasDesdePdf(pdf: Uint8Array, p: Ajustes): Promise<Bloque[]> {
  const puntos = puntosPorLinea(p.impresoraAnchoMm)
  const margen = Math.round(p.impresoraMargenIzqMm * PUNTOS_POR_MM)
  const derecho = Math.round(p.impresoraMargenDerMm * PUNTOS_POR_MM)
  const util = Math.max(puntos - margen - derecho, Math.trunc(puntos / 3))
  const paginas = await dibujarPaginas(pdf, { ancho: util - 1 })
  return paginas.flatMap(pagina =>
    bandasImagen(pagina, {
      umbral: umbralIntensidad(p.impresoraIntensidad),
      engrosar: p.impresoraEngrosar,
      margen,
    }),
  )
}

const cabeza = (p: Ajustes, familia: FamiliaCabeza = p.impresoraCabezaFamilia): Bloque[] => {
  const comandos = comandosCabeza({
    familia,
    densidad: p.impresoraCabezaDensidad,
    velocidad: p.impresoraCabezaVelocidad,
  })
  return comandos.length ? [comandos] : []
}

/** A PDF as the job of a ticket printer. */
export const ticketDesdePdf = async (pdf: Uint8Array, p: Ajustes): Promise<Bloque[]> => [
  iniciar,
  ...cabeza(p),
  ...(await bandasDesdePdf(pdf, p)),
  cierreTicket(autocorteEfectivo(p)),
]

/** For a ticket in the printer's own letters, which has no other pictures. Without it, it is a ticket all the same. */
export async function logoTicket(p: Ajustes): Promise<Bloque[]> {
  const logo = p.ticketMostrarLogoYDatosEmpresa ? await logoNegocioPdf() : undefined
  if (!logo) return []
  const { contenido, ancho } = formatoRollo(p.impresoraAnchoMm)
  const pieza: Pieza = { image: logo, fit: [contenido * 0.6, 57], alignment: 'center' }
  return paginaUnica({ ancho, margenes: [0, 0, 0, 6] }, [pieza])
    .then(pdf => bandasDesdePdf(pdf, p))
    .catch(() => [])
}

/** Several strips in one job, each with the head commands of another family of printers. */
export async function tirasDeModelos(
  tiras: readonly { familia: FamiliaCabeza; pdf: Uint8Array }[],
  p: Ajustes,
): Promise<Bloque[]> {
  const partes: Bloque[] = [iniciar]
  for (const { familia, pdf } of tiras)
    partes.push(...cabeza(p, familia), ...(await bandasDesdePdf(pdf, p)), Uint8Array.of(27, 100, 2))
  return [...partes, cierreTicket(autocorteEfectivo(p))]
}
