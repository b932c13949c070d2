/*
 * Lists in a dialog what goes with the article of the chosen line and resolves to the one that is
 * picked, or to undefined. It only chooses: PiezasVenta.abrirCompatibles opens it and puts the
 * answer on the ticket.
 */
import type { Articulo } from '#business/article/Articulo'
import { RetratoArticulo } from '#business/article/RetratoArticulo'
import { existenciaDe } from '#business/goods/apartadas'
import { textoFitPieza } from '#features/autoparts/puertas'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Boton } from '#ui/fields/Boton'
import { FilaLista } from '#ui/lists/FilaLista'
import { formatearDinero } from '#ui/text/formato'
import type { PiezasVenta } from './PiezasVenta'

interface PropsHoja {
  piezas: PiezasVenta
  /**
   * Called without an article when he leaves, and then nothing is added.
   */
  cerrar: (elegido?: Articulo) => void
}

/**
 * Shows each section whole, sold-out articles included, whereas `compatibles` cuts its list to
 * four. Only what counts as a part gets a fit, and only what isn't a service gets a stock.
 */
const HojaCompatibles = ({ piezas, cerrar }: PropsHoja) => (
  <MarcoDialogo
    titulo="También compatible con tu selección"
    icono="hub_outlined"
    ancho={600}
    cerrar={() => cerrar()}
  >
    {piezas.seccionesCompatibles.map(({ etiqueta, articulos }) => (
      <section key={etiqueta} aria-label={etiqueta}>
        <h3 style={{ margin: '10px 0 2px', fontSize: 14 }}>{etiqueta}</h3>
        {articulos.map(articulo => (
          <FilaLista
            key={articulo.idUuid}
            completa
            inicio={<RetratoArticulo articulo={articulo} lado={34} />}
            titulo={articulo.nombre}
            datos={[
              piezas.esPieza(articulo) && textoFitPieza(piezas.busqueda.fit.de(articulo)),
              !articulo.esServicio && `Stock: ${existenciaDe(articulo)}`,
            ]}
            final={
              <Boton
                variante="tonal"
                icono="add"
                etiqueta={formatearDinero(piezas.pagaPor(articulo))}
                alPresionar={() => cerrar(articulo)}
              />
            }
          />
        ))}
      </section>
    ))}
  </MarcoDialogo>
)

/** All that goes with the article of the chosen line, under the headings that tell why. */
export const elegirCompatible = (piezas: PiezasVenta): Promise<Articulo | undefined> =>
  abrirDialogo<Articulo>(cerrar => <HojaCompatibles piezas={piezas} cerrar={cerrar} />, 'compatibles-venta')
