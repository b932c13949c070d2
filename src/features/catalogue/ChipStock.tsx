import { styled } from '@mui/material/styles'
import type { Articulo } from '#business/article/Articulo'
import { porTema } from '#ui/porTema'
import { formatearCantidad } from '#ui/text/formato'
import { Icono } from '#ui/text/Icono'
import { type NivelStock, nivelStock } from './consultaLista'

const Insignia = styled('span')(
  porTema(({ palette }) => ({
    display: 'inline-flex',
    alignItems: 'center',
    gap: 3,
    padding: '1px 7px 1px 5px',
    borderRadius: 20,
    fontSize: 13,
    fontWeight: 600,
    lineHeight: '18px',
    whiteSpace: 'nowrap',
    backgroundColor: 'color-mix(in srgb, var(--tono) 15%, transparent)',
    // The pure colour is for the sign: as small text nobody could read it.
    color: `color-mix(in srgb, var(--tono) 45%, ${palette.text.primary})`,
    '& .icono': { color: 'var(--tono)' },
  })),
)

interface PropsInsignia {
  texto: string
  color: string
  icono: string
}

/** One fact about a product in a tinted pill. */
export const InsigniaArticulo = ({ texto, color, icono }: PropsInsignia) => (
  <Insignia style={{ '--tono': color } as object}>
    <Icono nombre={icono} tamano={14} />
    {texto}
  </Insignia>
)

export const ASPECTO_STOCK: Record<NivelStock, { color: string; icono: string }> = {
  ok: { color: '#4CAF50', icono: 'check_circle' },
  bajo: { color: '#FFA000', icono: 'warning_amber' },
  agotado: { color: '#FF5252', icono: 'block' },
  negativo: { color: '#FF5722', icono: 'remove_circle_outline' },
}

/** How much there is of a product, with a badge where that isn't enough. A service has none to show. */
export function ChipStock({ articulo }: { articulo: Articulo }) {
  if (articulo.esServicio) return null
  const [nivel, texto] = [nivelStock(articulo), `stock: ${formatearCantidad(articulo.stock)}`]
  return nivel === 'ok' ? <span>{texto}</span> : <InsigniaArticulo {...ASPECTO_STOCK[nivel]} texto={texto} />
}
