/*
 * Shows how the stock of one article moved in one branch, with the balance after each movement.
 * ControladorKardex holds the article, the branch and what was read; the page passes choices on to
 * it and redraws when it changes. The article comes from the route, the picker or a scan, and
 * choosing another article or branch makes the controller read again.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import type { MovimientoLibro } from '#data/ledger/leerLibro'
import { accionesReporte } from '#features/documents/puertas'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { Desplegable } from '#ui/fields/Desplegable'
import { FilaLista } from '#ui/lists/FilaLista'
import { leerFila } from '#ui/lists/leerFila'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { formatearCantidad, formatearFechaHora } from '#ui/text/formato'
import { tipoMovimiento } from '../motivos'
import { TarjetaArticuloElegido } from '../TarjetaArticuloElegido'
import { ControladorKardex } from './ControladorKardex'
import { detalleMovimiento, sumarMovimientos } from './reporteKardex'

/** As its arrow. */
const Cantidad = styled('span')(({ theme: { palette } }) => ({
  color: palette.error.main,
  '&.entra': { color: palette.success.main },
}))

/**
 * 5 becomes +5; a negative number keeps the sign it has, and 0 gets none.
 */
const conSigno = (cantidad: number) => `${cantidad > 0 ? '+' : ''}${formatearCantidad(cantidad)}`

/**
 * Names a movement for the list and heads its reading view. The drawn row takes only the type from
 * here on, as it shows the quantity at its side.
 */
const tituloDe = (movimiento: MovimientoLibro) =>
  `${tipoMovimiento(movimiento)} ${conSigno(movimiento.cantidad)}`

const datosDe = (movimiento: MovimientoLibro) => [
  movimiento.fecha && formatearFechaHora(movimiento.fecha),
  detalleMovimiento(movimiento),
  movimiento.usuario,
]

export default observer(function PantallaKardex() {
  const { id } = useRuta().consulta
  // The id from the route is just the first article, and may be missing. Later choices live in the
  // controller and leave the route as it is.
  const c = useControlador('ControladorKardex', () => new ControladorKardex(id))
  const { articulo, lista } = c
  const { sucursales } = buscar('ListaSucursales')
  // One way to the picker for F3, the card of the article and the button on the empty page.
  const elegir = () => c.buscarArticulo()
  // Else the first thing that somebody types would look for movements, where there are none yet.
  useEffect(() => {
    // With an id the picker stays shut even while the catalogue doesn't have the article yet. The
    // effect runs again only for another id or controller, so leaving the picker without a choice
    // doesn't bring it straight back.
    if (!id && !c.articulo) void c.buscarArticulo()
  }, [id, c])
  useAtajos(10, [{ tecla: 'F3', etiqueta: 'Elegir artículo', accion: elegir }], {
    titulo: 'Kardex',
  })
  // The report needs an article and a finished reading, because until c.leido is true the
  // movements at hand may belong to another article or branch. The card leaves out the stock for
  // the same reason. The branch can be chosen only where there is more than one.
  return (
    <PaginaLista
      lista={lista}
      titulo="Kardex"
      icono="swap_vert"
      registros={['movimiento', 'movimientos']}
      pista="Buscar por movimiento, motivo, nota o usuario"
      acciones={articulo && c.leido ? accionesReporte(c.reporte) : []}
      alEscanear={c.escanear}
      juntoABuscador={
        sucursales.length > 1 && (
          <div style={{ maxWidth: 240, flexShrink: 0 }}>
            <Desplegable
              compacto
              icono="storefront_outlined"
              pista="Sucursal"
              valor={c.sucursal}
              alCambiar={c.verSucursal}
              opciones={sucursales.map(({ idUuid, nombre }) => ({ valor: idUuid, etiqueta: nombre }))}
            />
          </div>
        )
      }
      bajoBuscador={<TarjetaArticuloElegido articulo={articulo} sinStock={!c.leido} alElegir={elegir} />}
      nombre={tituloDe}
      alAbrir={movimiento =>
        leerFila(tituloDe(movimiento), [
          ...datosDe(movimiento),
          `Saldo ${formatearCantidad(movimiento.saldo)}`,
        ])
      }
      dibujar={movimiento => {
        const { cantidad, saldo } = movimiento
        // Above 0 or not is enough to tell in from out, as the entra rule of the controller's list
        // turns away movements of 0.
        return (
          <FilaLista
            icono={cantidad > 0 ? 'south_west' : 'north_east'}
            color={cantidad > 0 ? '#2e7d32' : '#c62828'}
            titulo={tipoMovimiento(movimiento)}
            datos={datosDe(movimiento)}
            cifra={<Cantidad className={cantidad > 0 ? 'entra' : undefined}>{conSigno(cantidad)}</Cantidad>}
            estado={`Saldo ${formatearCantidad(saldo)}`}
          />
        )
      }}
      pie={movimientos => {
        // Adds up the movements that the page hands in, so these totals go with that selection and
        // not with everything the controller has read.
        const { entradas, salidas } = sumarMovimientos(movimientos)
        return `Entradas ${formatearCantidad(entradas)} · Salidas ${formatearCantidad(salidas)}`
      }}
      vacio={
        articulo
          ? {
              icono: 'swap_vert',
              titulo: 'Sin movimientos',
              mensaje: 'Aún no entra ni sale nada de este artículo.',
            }
          : {
              icono: 'swap_vert',
              titulo: 'Elige un artículo',
              mensaje:
                'Cada venta, ingreso, ajuste, conteo y devolución con el saldo después del movimiento.',
              textoBoton: 'Elegir artículo',
              alPulsar: elegir,
            }
      }
    />
  )
})
