/*
 * Shows a dialog for one product with fixed amounts to add and a second row of actions. It adds
 * nothing itself: the chosen amount goes to the caller through `cerrar`, and the other actions
 * close the sheet without an amount before they open what comes next.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { Articulo } from '#business/article/Articulo'
import { precioHoy } from '#business/price/precioHoy'
import { textoPorMedida } from '#business/price/textoPorMedida'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Boton } from '#ui/fields/Boton'
import { usePantallaAncha } from '#ui/pantalla'
import { EnlaceWebArticulo } from '../links/EnlaceWebArticulo'
import { abrirIngresoRapido } from '../quick/abrirIngresoRapido'
import { abrirCompatibles } from '../relations/abrirCompatibles'
import { seccionesCompatibles } from '../relations/compatibles'
import { compartirArticulo } from '../share/compartirArticulo'

const Botones = styled('div')({ display: 'flex', flexWrap: 'wrap', gap: 10, justifyContent: 'center' })

interface PropsHoja {
  articulo: Articulo
  /**
   * Called with the units that were chosen, or with nothing when the sheet is dismissed or another
   * action was taken. A caller must tell the two apart.
   */
  cerrar: (unidades?: number) => void
}

/** Several units at once, without a keyboard, and what else is done with a product from its row. */
export const HojaCantidadRapida = observer(({ articulo, cerrar }: PropsHoja) => {
  // Where there is room, the preview shows them.
  const sinVistaPrevia = !usePantallaAncha()
  // On a wide screen the first condition is false, so the compatible products are not even looked
  // up.
  const conCompatibles = sinVistaPrevia && seccionesCompatibles(articulo).length > 0
  return (
    <MarcoDialogo
      titulo="Cantidad rápida"
      subtitulo={`${articulo.nombre} · ${textoPorMedida(precioHoy(articulo).pagado, articulo)} c/IVA`}
      icono="add_shopping_cart"
      cerrar={() => cerrar()}
    >
      <Botones>
        {[1, 2, 3, 5, 10].map(unidades => (
          <Boton
            key={unidades}
            variante="relleno"
            etiqueta={`+${unidades}`}
            alPresionar={() => cerrar(unidades)}
          />
        ))}
      </Botones>
      <Botones style={{ marginTop: 14 }}>
        <Boton
          icono="share_outlined"
          etiqueta="Compartir"
          alPresionar={() => {
            // Closes first, without units, so that sharing doesn't start underneath or on top of
            // this sheet.
            cerrar()
            return compartirArticulo(articulo)
          }}
        />
        {puedeEditarArticulos() && !articulo.esServicio && (
          <Boton
            icono="inventory_outlined"
            etiqueta="Ingreso rápido"
            alPresionar={() => {
              // Offered to those who may edit products, and not for a service. The sheet goes
              // before the entry of goods opens, so the two dialogs don't stack.
              cerrar()
              return abrirIngresoRapido(articulo)
            }}
          />
        )}
        {conCompatibles && (
          <Boton
            icono="hub_outlined"
            etiqueta="Compatibles"
            alPresionar={() => {
              // Passes no units: looking at compatible products must not count as choosing an
              // amount.
              cerrar()
              return abrirCompatibles(articulo)
            }}
          />
        )}
        <EnlaceWebArticulo articulo={articulo} />
      </Botones>
    </MarcoDialogo>
  )
})
