/*
 * Shows a dialog about one part and resolves to what the cashier wants done with it, or to
 * undefined when he leaves. elegirAccionPieza opens PanelResultadoPieza, whose buttons all end in
 * cerrar, and nothing is added, copied or noted here: PiezasVenta.abrir reads the answer and acts
 * on it. The tiers and substitutes are worked out once from the equivalents, while prices, deposit
 * and fit are asked of the PiezasVenta that is passed in.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { IVA_GENERAL, precioPagado } from '#business/document/totales'
import { existenciaDe } from '#business/goods/apartadas'
import { precioHoy } from '#business/price/precioHoy'
import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { MarcaFit, textoFitPieza } from '#features/autoparts/puertas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Boton } from '#ui/fields/Boton'
import { FilaLista } from '#ui/lists/FilaLista'
import { formatearDinero } from '#ui/text/formato'
import { enExistencia, GAMAS, type Gama, gamasDe } from './equivalentes'
import type { PiezasVenta } from './PiezasVenta'

/** What the cashier decides; with an article it is another one than he asked about. */
interface AccionPanelPieza {
  /**
   * In PiezasVenta.abrir both 'agregar' and 'casco' put the part on the ticket, and 'casco'
   * charges its deposit too. 'cotizar' copies a quote and 'perdida' notes a lost sale, and neither
   * touches the ticket's lines.
   */
  readonly accion: 'agregar' | 'casco' | 'cotizar' | 'perdida'
  /**
   * Left out by the buttons for the part itself, so that the reader falls back on the one he
   * opened the panel with.
   */
  readonly articulo?: Articulo
}

/**
 * Limits the substitutes only, after those that already stand in a tier are taken out.
 */
const MAXIMO = 4

const Cuerpo = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 12,
  '& dl': { display: 'flex', flexWrap: 'wrap', gap: '8px 24px', margin: 0 },
  '& dt': { fontSize: 13, color: palette.text.secondary },
  '& dd': { margin: 0, fontSize: 17, fontWeight: 700, fontVariantNumeric: 'tabular-nums' },
  '& .agotada': { color: palette.error.main },
  '& h3': { margin: '0 0 4px', fontSize: 14 },
  '& .filas': { borderRadius: 10, border: `1px solid ${palette.marca.contorno}`, overflow: 'hidden' },
  '& .otras': { display: 'flex', flexWrap: 'wrap', gap: 8 },
}))

/**
 * A service has no stock to count, so its number would mislead.
 */
const existencia = (articulo: Articulo) =>
  articulo.esServicio ? 'Sin inventario' : `Stock ${existenciaDe(articulo)}`

interface PropsPanel {
  piezas: PiezasVenta
  articulo: Articulo
  /**
   * Without an argument it means that he left, and the caller then does nothing.
   */
  cerrar: (accion?: AccionPanelPieza) => void
}

/** What else would do, as far as the shop has it. */
function otrasPara(articulo: Articulo, piezas: PiezasVenta) {
  // Sold-out ones are among these, since a tier may still show one with its price.
  const equivalentes = piezas.equivalentesDe(articulo)
  const gamas = gamasDe(articulo, equivalentes)
  // Compares the article objects themselves, so that what fills a tier isn't listed again as a
  // substitute.
  const vistos = new Set(Object.values(gamas))
  const sustitutos = equivalentes.filter(uno => enExistencia(uno) && !vistos.has(uno.articulo))
  // The order of equivalentesDe stays, so the cut leaves the cheapest of those on the shelf.
  return { gamas, sustitutos: sustitutos.slice(0, MAXIMO) }
}

const senas = (articulo: Articulo) => {
  // A part without a record gives two empty strings, which the subtitle filters out before it
  // joins the rest with dots.
  const { marca_pieza = '', numero_parte = '' } = obtenerRefacciones().fichaDe(articulo) ?? {}
  return [marca_pieza, numero_parte && `#${numero_parte}`]
}

/** Stock, place and prices of the part that he asked about. */
const DatosPieza = observer(({ piezas, articulo }: Pick<PropsPanel, 'piezas' | 'articulo'>) => {
  const { esServicio, stock, ubicacion } = articulo
  // Stock can be below zero as well, and a service never runs out.
  const agotada = !esServicio && stock <= 0
  // Both are what is paid today: the first by anybody, the second by the customer of the current
  // ticket. The second shows only where they differ by about a cent or more.
  const [publico, suyo] = [precioHoy(articulo).pagado, piezas.pagaPor(articulo)]
  // Zero hides the row. The amount is before tax and the row adds it: 300 / 1.16 shows as 300.
  const deposito = piezas.deposito(articulo)
  return (
    <dl>
      <Dato nombre="Stock" clase={agotada ? 'agotada' : undefined}>
        {esServicio ? 'Servicio' : `${existenciaDe(articulo)}${agotada ? ' · agotada' : ''}`}
      </Dato>
      {ubicacion.trim() && (
        <Dato nombre={moduloEnUso('ubicacion_gavetas') ? 'Gaveta' : 'Ubicación'}>{ubicacion}</Dato>
      )}
      <Dato nombre="Público">{formatearDinero(publico)}</Dato>
      {Math.abs(suyo - publico) > 0.009 && (
        <Dato nombre="Este cliente">
          {formatearDinero(suyo)}
          {piezas.topeDeCosto(articulo) && ' · tope de costo'}
        </Dato>
      )}
      {deposito > 0 && (
        <Dato nombre="Depósito de casco">
          {formatearDinero(precioPagado({ precioUnitario: deposito, tasaIva: IVA_GENERAL }))}
        </Dato>
      )}
    </dl>
  )
})

const PanelResultadoPieza = observer(({ piezas, articulo, cerrar }: PropsPanel) => {
  // Worked out on opening only, so that rows don't move or vanish under the cashier's finger while
  // the dialog is open.
  const [{ gamas, sustitutos }] = useState(() => otrasPara(articulo, piezas))
  const { sku, nombre } = articulo
  const elegir = (otro: Articulo) => cerrar({ accion: 'agregar', articulo: otro })
  // One row for tiers and substitutes alike. The fit is left out for the part itself, because the
  // panel shows it at the top, and the button with the price is what chooses the row.
  const fila = (uno: Articulo, titulo: string, datos: readonly (string | false)[]) => (
    <FilaLista
      key={uno.idUuid}
      completa
      titulo={titulo}
      datos={[
        ...datos,
        existencia(uno),
        uno.ubicacion,
        uno !== articulo && textoFitPieza(piezas.busqueda.fit.de(uno)),
      ]}
      final={
        <Boton
          variante="tonal"
          etiqueta={formatearDinero(piezas.pagaPor(uno))}
          alPresionar={() => elegir(uno)}
        />
      }
    />
  )
  return (
    <MarcoDialogo
      titulo={nombre}
      subtitulo={[sku.trim() && `SKU ${sku}`, ...senas(articulo)].filter(Boolean).join(' · ')}
      icono="build_outlined"
      ancho={600}
      cerrar={() => cerrar()}
      principal={{ etiqueta: 'Agregar', icono: 'add', alPresionar: () => cerrar({ accion: 'agregar' }) }}
    >
      <Cuerpo>
        <div>
          <MarcaFit fit={piezas.busqueda.fit.de(articulo)} />
        </div>
        <DatosPieza piezas={piezas} articulo={articulo} />
        <section>
          <h3>Tres gamas</h3>
          <div className="filas">
            {(Object.keys(GAMAS) as Gama[]).map(gama => {
              // A quality that neither the part nor an equivalent has stays undefined, and its row
              // is left out.
              const uno = gamas[gama]
              return uno && fila(uno, GAMAS[gama], [...senas(uno), uno === articulo && 'Es esta'])
            })}
          </div>
        </section>
        {sustitutos.length > 0 && (
          <section>
            <h3>Sustitutos</h3>
            <div className="filas">
              {sustitutos.map(uno => fila(uno.articulo, uno.articulo.nombre, senas(uno.articulo)))}
            </div>
          </section>
        )}
        <div className="otras">
          {piezas.deposito(articulo) > 0 && (
            <Boton
              variante="tonal"
              icono="battery_charging_full_outlined"
              etiqueta="Agregar con casco"
              alPresionar={() => cerrar({ accion: 'casco' })}
            />
          )}
          <Boton
            icono="content_copy"
            etiqueta="Cotizar 3 gamas"
            alPresionar={() => cerrar({ accion: 'cotizar' })}
          />
          {/* Who leaves because of the price is missed as well. */}
          <Boton
            icono="playlist_remove"
            etiqueta="Venta perdida"
            alPresionar={() => cerrar({ accion: 'perdida' })}
          />
        </div>
      </Cuerpo>
    </MarcoDialogo>
  )
})

/**
 * Stands below the components that use it, which works because they read it only when they render.
 */
const Dato = ({ nombre, clase, children }: { nombre: string; clase?: string; children: React.ReactNode }) => (
  <div>
    <dt>{nombre}</dt>
    <dd className={clase}>{children}</dd>
  </div>
)

/** All that a counter is asked about a part, in one place; nothing when the cashier leaves. */
export const elegirAccionPieza = (
  piezas: PiezasVenta,
  articulo: Articulo,
): Promise<AccionPanelPieza | undefined> =>
  abrirDialogo<AccionPanelPieza>(
    cerrar => <PanelResultadoPieza piezas={piezas} articulo={articulo} cerrar={cerrar} />,
    'pieza',
  )
