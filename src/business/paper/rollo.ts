/** What the papers of the ticket printer have in common. */
import { buscarOpcional } from '#registry'
import { datosEmpresaDocumento } from './base'
import type { ImagenPdf } from './imagenes'
import type { Pieza } from './motor'
import { centrado, espacio, regla } from './piezas'

/** Whose paper it is, at its head, unless the shop wants that left out. */
export function empresa(logo: ImagenPdf | undefined, escala: number): Pieza[] {
  if (buscarOpcional('PreferenciasApp')?.ticketMostrarLogoYDatosEmpresa === false) return []
  const { nombre, telefono, direccion, email, web, tieneNombre } = datosEmpresaDocumento()
  const lineas = [
    logo && { image: logo, fit: [192.76 * escala, 62.36] as [number, number], alignment: 'center' as const },
    logo && espacio(4),
    tieneNombre && centrado(nombre, 10, true),
    telefono && centrado(`Tel: ${telefono}`, 9),
    direccion && centrado(direccion, 9),
    email && centrado(`email: ${email}`, 8),
    web && centrado(`web: ${web}`, 8),
  ].filter(linea => typeof linea === 'object')
  return lineas.length ? [...lineas, espacio(6)] : []
}

/** A word and what it says; several of them stand in line. */
export const dato = (etiqueta: string, valor: string, resaltar = false): Pieza => ({
  columns: [
    { text: `${etiqueta}:`, bold: true, width: 68 },
    { text: valor, bold: resaltar, width: '*' },
  ],
  fontSize: 8,
  margin: [0, 0, 0, 3],
})

/** Between two parts of a paper, each `aire` from the middle of the line. */
export const divisor = (grosor = 1, aire = 6.5): Pieza => ({
  stack: [regla(grosor)],
  margin: [0, aire - grosor / 2],
})
