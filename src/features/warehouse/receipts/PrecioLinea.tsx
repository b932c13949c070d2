/*
 * Shows under a line of a receipt what its goods cost before, what they sell for and what is lost
 * on each, with a button to change the price for whoever may edit products. The line and its
 * product give the figures, the recorded cost is set beside them, and nothing is drawn where the
 * change is too small to matter. As an observer it is drawn again when the line changes.
 */
import { observer } from 'mobx-react-lite'
import { seVeCosto } from '#business/article/visibilidad'
import { costoConIva } from '#business/price/precioConIva'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { Boton } from '#ui/fields/Boton'
import { formatearDinero } from '#ui/text/formato'
import type { ControladorIngreso } from './ControladorIngreso'
import { frenteAlPrecio, otrosBajoCosto, type RenglonIngreso } from './DatosIngreso'

/** Goods that cost more or less than the last time may need another price: it is changed with their receipt. */
export const PrecioLinea = observer(
  ({ linea, ingreso }: { linea: RenglonIngreso; ingreso: ControladorIngreso }) => {
    const articulo = ingreso.renglones.articuloDe(linea)
    const cifras = articulo && frenteAlPrecio(linea, articulo)
    if (!cifras || !seVeCosto()) return null
    const { costo, precio } = cifras
    const antes = costoConIva(articulo)
    const sinPrecio = precio <= 0
    const pierde = !sinPrecio && costo > precio
    const otros = pierde ? [] : otrosBajoCosto(linea, articulo)
    // A price set with this receipt, a missing price or a loss is shown however small the change
    // in cost. Otherwise the cost must move by more than half a percent, and by more than a cent:
    // from 100 it stays silent up to 100.50.
    if (
      !linea.venta &&
      !sinPrecio &&
      !pierde &&
      !otros.length &&
      Math.abs(costo - antes) <= Math.max(0.01, antes / 200)
    )
      return null
    const texto = [
      antes > 0 && `Costaba ${formatearDinero(antes)}`,
      sinPrecio
        ? 'aún no tiene precio de venta'
        : `se ${linea.venta ? 'venderá' : 'vende'} a ${formatearDinero(precio)}`,
      pierde && `pierdes ${formatearDinero(costo - precio)} en cada uno`,
      ...otros,
    ]
    // Never empty, since the part about the sale price is always a text; so its first letter can
    // be read below.
    const escrito = texto.filter(Boolean).join(' · ')
    return (
      <span className={pierde || otros.length ? 'falla' : 'datos'}>
        {escrito[0]!.toUpperCase() + escrito.slice(1)}
        {puedeEditarArticulos() && (
          <Boton
            variante="texto"
            etiqueta={sinPrecio ? 'Ponerle precio' : 'Cambiar precio'}
            alPresionar={() => ingreso.cambiarVenta(linea)}
          />
        )}
      </span>
    )
  },
)
