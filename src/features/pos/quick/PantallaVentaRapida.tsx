/*
 * Puts a strip of article tiles and the state of the scale beside or above the full ticket view.
 * Both halves work on the one sale controller from obtenerControladorVenta: the tiles read their
 * prices from its lines, and the quick-sale controller is built around it. Tiles, the repeat
 * button and the header actions for amount and box call that quick-sale controller. While the page
 * is on top, an effect also hands it changes of the scale; as soon as something covers the page,
 * the effect lets go of the scale.
 */
import { styled } from '@mui/material/styles'
import { reaction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { RetratoArticulo } from '#business/article/RetratoArticulo'
import { puedeCobrar } from '#business/drawer/puedeCobrar'
import { registrarGasto } from '#features/sales/puertas'
import { marca } from '#nav/keyboard/marcas'
import { useControlador, useEstaArriba } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { ANCHO_PAGINA } from '#ui/pantalla'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { enRenglones } from '#ui/text/recorte'
import { obtenerControladorVenta } from '../puertas'
import { VistaVenta } from '../sale/VistaVenta'
import { ControladorVentaRapida, KILOS_MAS } from './ControladorVentaRapida'

/** Beside the ticket where there is room, else above it. */
const Cuerpo = styled('div')({
  flex: '1 1 0',
  minHeight: 0,
  display: 'flex',
  flexDirection: 'column',
  '& > main': { minWidth: 0 },
  // Whoever types needs the ticket.
  '.con-teclado & > section': { display: 'none' },
  // Also on a phone that lies on its side: above it they would leave nothing of the ticket.
  [`@media (min-width: ${ANCHO_PAGINA}px), (min-width: 600px) and (max-height: 520px)`]: {
    flexDirection: 'row',
    '& > section': { width: 236, padding: '10px 0 10px 16px' },
    '& > section > .mosaicos': { gridTemplateColumns: '1fr', maxHeight: 'none' },
  },
})

/** Two rows. */
const ALTO_MOSAICOS = 152

/**
 * The tile grid shows two rows of 72 with a gap of 8 between them, 72 + 8 + 72 = 152, and scrolls
 * beyond that. A new row height or gap needs a new ALTO_MOSAICOS, or a row is cut. In the wide
 * layout Cuerpo lifts the limit; its selector is more exact than the one here, so it wins whatever
 * the order of the styles.
 */
const Marco = styled('section')(({ theme: { palette } }) => ({
  flexShrink: 0,
  display: 'flex',
  flexDirection: 'column',
  gap: 8,
  minHeight: 0,
  padding: '10px 10px 0',
  '& .mosaicos': {
    display: 'grid',
    gridTemplateColumns: 'repeat(auto-fill, minmax(150px, 1fr))',
    gridAutoRows: 72,
    gap: 8,
    maxHeight: ALTO_MOSAICOS,
    overflowY: 'auto',
  },
  '& button': {
    display: 'grid',
    gridTemplateColumns: '40px minmax(0, 1fr)',
    alignItems: 'center',
    gap: '0 8px',
    padding: 8,
    border: `1px solid ${palette.marca.contorno}`,
    borderRadius: 12,
    background: palette.background.paper,
    fontSize: 13.5,
    textAlign: 'start',
  },
  '& button[aria-pressed=true]': { background: palette.marca.suave, color: palette.marca.enSuave },
  '& strong': {
    fontWeight: 600,
    lineHeight: 1.2,
    ...enRenglones(2),
  },
  '& p': { margin: 0, fontSize: 14, fontVariantNumeric: 'tabular-nums' },
}))

interface PropsMosaico {
  articulo: Articulo
  precio: number
  elegido: boolean
  alTocar: () => void
}

/**
 * Not an observer: price and choice come in as finished values, so a tile is drawn again when
 * Mosaicos is. The choice is told by aria-pressed, which the styles of Marco also use for the
 * colour.
 */
const Mosaico = ({ articulo, precio, elegido, alTocar }: PropsMosaico) => (
  <button type="button" aria-pressed={elegido} onClick={alTocar} {...marca('tarjeta', articulo.nombre)}>
    <RetratoArticulo articulo={articulo} lado={40} />
    <span>
      <strong>{articulo.nombre}</strong>
      {formatearDinero(precio)}
      {articulo.plu ? ` · PLU ${articulo.plu}` : ''}
    </span>
  </button>
)

/** Why each article asks for its kilos. */
function sinPeso({ estado, mensaje }: ControladorVentaRapida['bascula']) {
  // A scale that is switched off comes first, so a message it may still carry isn't shown.
  if (estado === 'apagada') return 'Peso: captura manual'
  // Connecting counts as such just while there is no message. With the state 'conectando' and a
  // message, the text falls through to the line below and shows what went wrong.
  if (estado === 'conectando' && !mensaje) return 'Conectando la báscula…'
  return `Báscula sin señal. ${mensaje}`
}

/**
 * Shows the weight when there is a reading, else the reason why there is none. The request to put
 * something on the scale needs a reading below KILOS_MAS and an article that waits for its weight.
 */
const Mosaicos = observer(({ rapida }: { rapida: ControladorVentaRapida }) => {
  // Read during the render, so that MobX draws the strip again when one of them changes. While
  // ordenando holds, the grid keeps the height of two rows even when it is empty.
  const { articulos, ordenando, elegido, porPesar, otraVez, bascula } = rapida
  // Without a net weight 0 stands in, so that toFixed and the comparison with KILOS_MAS have a
  // number. A weight of 0.25 is shown as 0.250 kg.
  const { lectura, pesoNeto = 0 } = bascula
  const { lineas } = obtenerControladorVenta()
  // These decide the text of an empty grid. A failure goes first; that the catalogue has no
  // articles is said once it is loaded and the ordering is over, and until then it counts as still
  // opening.
  const { cargada, falla } = buscar('ListaArticulos')
  return (
    <Marco aria-label="Lo más vendido">
      <p role="status">
        {lectura ? `Peso: ${pesoNeto.toFixed(3)} kg${lectura.estable ? ' estable' : ''}` : sinPeso(bascula)}
        {lectura && pesoNeto < KILOS_MAS && porPesar && ` · Pon ${elegido?.nombre} en la báscula`}
      </p>
      {otraVez && (
        <Boton
          variante="tonal"
          icono="replay"
          etiqueta={`Otra vez ${otraVez.articulo.nombre}, ${formatearCantidad(otraVez.kilos)} kg, ${formatearDinero(otraVez.importe)}`}
          alPresionar={() => void rapida.repetir()}
        />
      )}
      {/* On a phone nothing below them moves when they come. */}
      <div className="mosaicos" style={ordenando ? { minHeight: ALTO_MOSAICOS } : undefined}>
        {articulos.length === 0 &&
          (falla ?? (cargada && !ordenando ? 'Sin artículos en el catálogo' : 'Abriendo el catálogo…'))}
        {articulos.map(articulo => (
          <Mosaico
            key={articulo.idUuid}
            articulo={articulo}
            precio={lineas.pagaPor(articulo)}
            elegido={articulo === elegido}
            alTocar={() => void rapida.tocar(articulo)}
          />
        ))}
      </div>
    </Marco>
  )
})

/** The till with today's best sellers to touch, and a scale that sells by itself. */
export default observer(function PantallaVentaRapida() {
  // The same controller goes to the tiles, by way of ControladorVentaRapida, and to VistaVenta, so
  // what is touched on the left lands in the ticket that is shown.
  const caja = obtenerControladorVenta()
  const rapida = useControlador('ControladorVentaRapida', () => new ControladorVentaRapida(caja))
  const arriba = useEstaArriba()
  // Under a dialog or another page nothing is sold.
  useEffect(() => {
    // No reaction is set up while the page is covered. When arriba turns false, React first runs
    // the clean-up of the last effect, which ends the reaction that was running.
    if (!arriba) return
    const { bascula } = rapida
    // The array is new each time, so MobX takes it for a change whenever the reading or
    // cargaTomada changes. Nothing runs at the start: a reading that is there already when the
    // page comes up waits for the next change. alPesar is passed without its object, so it must
    // not depend on how it is called.
    return reaction(() => [bascula.lectura, bascula.cargaTomada], rapida.alPesar)
  }, [arriba, rapida])
  // The expense action is there for those who may charge; for others the list holds false in its
  // place. Enter, as VistaVenta passes it on, repeats the last sale just as the button above the
  // tiles does.
  return (
    <>
      <EncabezadoPagina
        titulo="Venta rápida"
        icono="speed_outlined"
        enLinea={3}
        acciones={[
          puedeCobrar() && { icono: 'money_off', etiqueta: 'Gasto', alPresionar: registrarGasto },
          { icono: 'payments_outlined', etiqueta: 'Importe', alPresionar: rapida.venderPorImporte },
          { icono: 'inventory_2_outlined', etiqueta: 'Caja', alPresionar: rapida.venderEmpaque },
        ]}
      />
      <Cuerpo>
        <Mosaicos rapida={rapida} />
        <VistaVenta
          caja={caja}
          alTeclearVacio={tecla => tecla === 'Enter' && rapida.repetir()}
          conPerdida
          invitacion="Toca un producto para agregarlo"
          pista="Buscar artículo, PLU o código"
        />
      </Cuerpo>
    </>
  )
})
