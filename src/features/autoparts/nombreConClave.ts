import type { Articulo } from '#business/article/Articulo'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { obtenerRefacciones } from './IndiceRefacciones'

const fichaDe = (articulo: Pick<Articulo, 'idUuid'>) =>
  moduloEnUso('compatibilidad') ? obtenerRefacciones().fichaDe(articulo) : undefined

/** As a scanner reads it. */
export const numeroDePieza = (articulo: Pick<Articulo, 'idUuid'>): string =>
  fichaDe(articulo)?.numero_parte ?? ''

/** "#ZD-1060 · WAGNER": by what one tells a part from the same one of another maker. Nothing where no parts are sold. */
export function claveDePieza(articulo: Pick<Articulo, 'idUuid'>): string {
  const ficha = fichaDe(articulo)
  return ficha
    ? [ficha.numero_parte && `#${ficha.numero_parte}`, ficha.marca_pieza].filter(Boolean).join(' · ')
    : ''
}

/** "BALATA DELANTERA · #ZD-1060 · WAGNER", wherever there is only room for one text. */
export const nombreConClave = (articulo: Pick<Articulo, 'idUuid' | 'nombre'>): string =>
  [articulo.nombre, claveDePieza(articulo)].filter(Boolean).join(' · ')

/** By what one asks for it: the shop's own code where it has one. */
export const codigoDeArticulo = (articulo: Pick<Articulo, 'idUuid' | 'sku'>): string =>
  articulo.sku.trim() || claveDePieza(articulo)

/** For what is written once, as a paper: a view follows by itself. */
export async function cargarClaves(): Promise<void> {
  if (moduloEnUso('compatibilidad')) await obtenerRefacciones().fichas.carga
}
