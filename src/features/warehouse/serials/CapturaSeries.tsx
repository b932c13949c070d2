/*
 * Draws the form in which the serial numbers of one product are typed or scanned, either to enter
 * them in the warehouse or to join them to a sale. What is typed lives in the controller, not
 * here: each field reads from it and writes back through one method. The mode decides which fields
 * appear and which of the controller's two saving methods runs. Button and keyboard shortcut share
 * the same save, and scans from the page or the camera button end in the same method.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useRef } from 'react'
import { contarSeries } from '#business/goods/leerSeriesCapturadas'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { useControlador } from '#nav/routes/pagina'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { cifrasLegibles } from '#ui/fields/cifrasLegibles'
import { BotonEscanear } from '#ui/scanner/BotonEscanear'
import { TarjetaArticuloElegido } from '../TarjetaArticuloElegido'
import { ControladorSeries } from './ControladorSeries'

const Columna = styled('div')({
  display: 'grid',
  gap: 12,
  width: '100%',
  maxWidth: 720,
  margin: '0 auto',
  padding: '8px 0 16px',
})

/**
 * Just the controller's text fields: the article is chosen through a dialog and so isn't among
 * them.
 */
type Campo = 'series' | 'meses' | 'folio' | 'ingreso' | 'nota'

/** The numbers of one product: newly arrived, or sold. */
export const CapturaSeries = observer(({ venta = false }: { venta?: boolean }) => {
  const c = useControlador('ControladorSeries', () => new ControladorSeries())
  const columna = useRef<HTMLDivElement>(null)
  const series = useRef<HTMLTextAreaElement>(null)
  // The draft may have been left in the other mode, so the mode is set from the property after
  // mounting and whenever it changes. The last outcome is cleared with it, or a registration would
  // still be reported above a sale.
  useEffect(() => c.cambiar({ paraVenta: venta, hecho: '' }), [c, venta])
  const elegir = async () => {
    await c.elegirArticulo()
    // Back to the numbers once the dialog closes, also when nothing was chosen, so that typing can
    // go on at once.
    series.current?.focus()
  }
  // Nothing is saved unless the check on the fields inside this column passes; that is what the
  // ref on the column is for.
  const guardar = async () => cifrasLegibles(columna.current) && (await (venta ? c.ligar() : c.registrar()))
  const etiqueta = venta ? 'Ligar a la venta' : 'Registrar en almacén'
  useAtajos(
    10,
    [
      { tecla: 'F2', etiqueta, accion: guardar },
      { tecla: 'F3', etiqueta: 'Elegir artículo', accion: elegir },
    ],
    { titulo: 'Series', alEscanear: c.escanear },
  )
  // Ties a field to the controller by its name: campo('folio') shows c.folio and on typing calls
  // c.cambiar({ folio: texto }).
  const campo = (nombre: Campo) => ({
    valor: c[nombre],
    alCambiar: (texto: string) => c.cambiar({ [nombre]: texto }),
  })
  return (
    <Columna ref={columna}>
      <TarjetaArticuloElegido articulo={c.articulo} alElegir={elegir} />
      {venta && <CampoTexto etiqueta="Folio de la venta" mayusculas="todas" {...campo('folio')} />}
      <CampoTexto
        etiqueta="Series (una por renglón)"
        mayusculas="todas"
        lineas={4}
        lineasMaximas={12}
        sinCorreccion
        refCampo={series}
        final={<BotonEscanear seguido titulo="Escanear serie" alLeer={c.escanear} />}
        ayuda={c.series.trim() && contarSeries(c.series)}
        {...campo('series')}
      />
      <CampoTexto tipo="entero" etiqueta="Meses de garantía" {...campo('meses')} />
      {!venta && (
        <>
          <CampoTexto etiqueta="Ingreso # (opcional)" pista="Ej. 0314-2507" {...campo('ingreso')} />
          <CampoTexto etiqueta="Nota (opcional)" maximo={200} {...campo('nota')} />
        </>
      )}
      <Boton
        variante="relleno"
        icono={venta ? 'link' : 'save_rounded'}
        etiqueta={etiqueta}
        ocupado={c.ocupado}
        alPresionar={guardar}
      />
      {c.hecho && <CajaAviso>{c.hecho}</CajaAviso>}
    </Columna>
  )
})
