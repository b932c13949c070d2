import type { Articulo } from '#business/article/Articulo'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { obtenerRefacciones } from './IndiceRefacciones'

/** "#ZD-1060 · WAGNER": by what one tells a part from the same one of another maker. Nothing where no parts are sold. */
export function claveDePieza({ idUuid }: Pick<Articulo, 'idUuid'>): string {
  const ficha = moduloEnUso('compatibilidad') ? obtenerRefacciones().fichaDe({ idUuid }) : undefined
  return ficha
    ? [ficha.numero_parte && `#${ficha.numero_parte}`, ficha.marca_pieza].filter(Boolean).join(' · ')
    : ''
}

/** "BALATA DELANTERA · #ZD-1060 · WAGNER", wherever there is only room for one text. */
export const nombreConClave = (articulo: Pick<Articulo, 'idUuid' | 'nombre'>): string =>
  [articulo.nombre, claveDePieza(articulo)].filter(Boolean).join(' · ')

/** For what is written once, as a paper: a view follows by itself. */
export async function cargarClaves(): Promise<void> {
  if (moduloEnUso('compatibilidad')) await obtenerRefacciones().fichas.carga
}
