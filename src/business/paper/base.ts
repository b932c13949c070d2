import { rutaMedia } from '#data/media/MediaLocalStore'
import { NOMBRE_NEGOCIO } from '#data/settings/ajustes'
import { type PaletaDocumento, paletaAutomatica, paletaPorClave } from '#data/settings/PaletaDocumento'
import { buscarOpcional } from '#registry'
import { type ImagenPdf, imagenPdf } from './imagenes'
import type { Hoja, OpcionesPdf } from './motor'

declare module '#registry' {
  interface Servicios {
    /** Ends when all lists that papers name somebody or something from have been read, or can't be. */
    NombresDePapel: () => Promise<unknown>
  }
}

export type AnchoPapel = 58 | 80

interface FormatoRollo extends Hoja {
  /** Between the margins. */
  readonly contenido: number
  /** Of every measure across the page, compared with the wide roll. */
  readonly escala: number
}

const MM = 72 / 25.4
/** A wide one is 68 mm on a ticket, whose printer makes 8 points of each: with a third of them its letters were ragged. */
const LADO_LOGO = 480
const LADO_FOTO = 96
const MS_LOGO = 60_000

const rollo = (mm: number, margenes: Hoja['margenes']): FormatoRollo => {
  const contenido = mm * MM - margenes[0] - margenes[2]
  return { ancho: mm * MM, alto: 297 * MM, margenes, contenido, escala: contenido / (80 * MM - 14) }
}
const ANCHO = rollo(80, [7, 10, 7, 12])
const ANGOSTO = rollo(57, [4, 8, 4, 10])

export const formatoRollo = (anchoMm: number): FormatoRollo => (anchoMm === 80 ? ANCHO : ANGOSTO)

/** The letters of tickets, as the printer settings want them. */
export const temaTicket = (): OpcionesPdf => ({
  negritas: buscarOpcional('PreferenciasApp')?.impresoraTicketNegritas ?? true,
})

export interface DatosEmpresaDocumento {
  /** Empty until the shop has given itself one. */
  readonly nombre: string
  readonly direccion: string
  readonly telefono: string
  readonly email: string
  readonly web: string
  readonly rfc: string
  /** The shop has given itself a name. */
  readonly tieneNombre: boolean
}

export function datosEmpresaDocumento(): DatosEmpresaDocumento {
  const p = buscarOpcional('PreferenciasApp')
  const tieneNombre = Boolean(p) && p?.empresaNombre !== NOMBRE_NEGOCIO
  return {
    nombre: (tieneNombre && p?.empresaNombre) || '',
    direccion: p?.empresaDireccion ?? '',
    telefono: p?.empresaTelefono ?? '',
    email: p?.empresaEmail ?? '',
    web: p?.empresaWeb ?? '',
    rfc: p?.empresaRfcFiscal || p?.empresaRfcNormal || '',
    tieneNombre,
  }
}

/** The colours of documents: the chosen ones, else those of the type of business. */
export const paletaDocumento = (): PaletaDocumento =>
  paletaPorClave(buscarOpcional('PreferenciasApp')?.pdfTema) ??
  paletaAutomatica(buscarOpcional('ServicioModulos')?.giro)

/** As documents write colours: "#0b1f3a". */
export const colorPdf = (argb: number): string => `#${(argb & 0xffffff).toString(16).padStart(6, '0')}`

const logoPropio = () => buscarOpcional('MediaLocalStore')?.entrada('logo', 'negocio')

async function cargarLogo(url: string): Promise<ImagenPdf | undefined> {
  const propio = logoPropio()
  const logo = propio && (await imagenPdf(rutaMedia(propio), LADO_LOGO))
  return logo ?? imagenPdf(url, LADO_LOGO)
}

let ultimo: { de: string; hasta: number; logo: Promise<ImagenPdf | undefined> } | undefined

/**
 * Before a paper or a text for somebody is put together: right after the start nobody has read yet whose sale it is, what was sold
 * and who did the work. Papers that ask for the logo wait by that.
 */
export const nombresDePapel = async (): Promise<void> => void (await buscarOpcional('NombresDePapel')?.())

/** What each paper begins with. Whatever it names from a list is read after this. */
export async function logoNegocioPdf(): Promise<ImagenPdf | undefined> {
  const [logo] = await Promise.all([logoGuardado(), nombresDePapel()])
  return logo
}

/** The logo kept on this device, else the one at its address. An address that doesn't answer delays one ticket, not all. */
function logoGuardado(): Promise<ImagenPdf | undefined> {
  const url = buscarOpcional('PreferenciasApp')?.empresaLogoUrl ?? ''
  const de = `${url} ${logoPropio()?.hash}`
  if (!ultimo || ultimo.de !== de || ultimo.hasta < Date.now())
    ultimo = { de, hasta: Date.now() + MS_LOGO, logo: cargarLogo(url) }
  return ultimo.logo
}

export const imagenPartidaPdf = (referencia: string | undefined, ladoMayor = LADO_FOTO) =>
  imagenPdf(referencia ?? '', ladoMayor)
