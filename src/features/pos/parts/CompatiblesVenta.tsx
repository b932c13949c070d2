/*
 * Shows a card of articles that can be added to the ticket with one press, each with its price and
 * a note if it has run out. The card keeps no state: lists, prices and actions come from the
 * observed object it is given, so it redraws or vanishes as that changes.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { porTema } from '#ui/porTema'
import { formatearDinero } from '#ui/text/formato'
import type { PiezasVenta } from './PiezasVenta'

/**
 * The articles stand between title and close button in the markup; their order and full width move
 * them to a row below both.
 */
const Tarjeta = styled('section')(
  porTema(({ palette }) => ({
    display: 'flex',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: 6,
    padding: '6px 6px 6px 12px',
    borderRadius: 12,
    border: `1px solid ${palette.marca.contorno}`,
    backgroundColor: palette.background.paper,
    fontSize: 13.5,
    '& > strong': { flex: '1 1 200px' },
    '& .articulos': { order: 1, flexBasis: '100%', display: 'flex', flexWrap: 'wrap', gap: 6 },
  })),
)

/** What goes with the article of the chosen line, or with the vehicle that an empty ticket is for. */
export const CompatiblesVenta = observer(({ piezas }: { piezas: PiezasVenta }) => {
  const { compatibles, cuantosCompatibles, paraVehiculo } = piezas
  // Matches for the chosen line go first; those for the vehicle appear only when there are none.
  const articulos = compatibles.length ? compatibles : paraVehiculo
  if (articulos.length === 0) return null
  const titulo = compatibles.length ? 'También compatible con tu selección' : 'Hay para este vehículo'
  // The list may hold fewer than were found: with 5 shown of 12, a last button offers all 12.
  return (
    <Tarjeta aria-label={titulo}>
      <strong>{titulo}</strong>
      <div className="articulos">
        {articulos.map(articulo => (
          <Boton
            key={articulo.idUuid}
            variante="tonal"
            icono="add"
            etiqueta={`${articulo.nombre} · ${piezas.seAgoto(articulo) ? 'Agotado · ' : ''}${formatearDinero(piezas.pagaPor(articulo))}`}
            alPresionar={() => piezas.agregar(articulo)}
          />
        ))}
        {cuantosCompatibles > compatibles.length && (
          <Boton
            variante="texto"
            etiqueta={`Ver todos (${cuantosCompatibles})`}
            alPresionar={piezas.abrirCompatibles}
          />
        )}
      </div>
      <BotonIcono icono="close" etiqueta="Ocultar" tamano={18} alPresionar={piezas.ocultarCompatibles} />
    </Tarjeta>
  )
})
