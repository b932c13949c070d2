/*
 * Changes the unit price of one line, typed with VAT or without. `usePrecio` keeps the text of the
 * field and the net price behind it; only the net one reaches `lineas.cambiarPrecio`. Typing,
 * restoring and the VAT switch change just this local state. Saving and scanning on both end in
 * `contestar`, which checks the price and closes the dialog only once the line has accepted it.
 */
import { useRef, useState } from 'react'
import { articuloDeLinea } from '#business/document/articuloDeLinea'
import { nombreLineaConDetalle } from '#business/document/textosDocumento'
import { IVA_GENERAL } from '#business/document/totales'
import { netoDeLista } from '#business/price/precioConIva'
import { redondear2, redondear6 } from '#data/database/valores'
import { buscar } from '#registry'
import { avisoValidacion, mostrarAviso } from '#ui/dialogs/avisos'
import { type SiguienteEscaneo, useSiguienteEscaneo } from '#ui/dialogs/entreEscaneos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Interruptor } from '#ui/fields/Interruptor'
import { formatearCantidad, formatearDinero, leerDinero } from '#ui/text/formato'
import type { LineasVenta } from '../lines/LineasVenta'
import type { LineaAbierta } from '../lines/lineas'

interface PropsPrecio extends SiguienteEscaneo {
  lineas: LineasVenta
  linea: LineaAbierta
  cerrar: () => void
}

/** A price while it is typed, with VAT or without: what counts is the net one behind it. */
function usePrecio({ lineas, linea }: Pick<PropsPrecio, 'lineas' | 'linea'>) {
  // The general rate stands in only where the line has none; a rate of 0 stays 0.
  const { precioUnitario, tasaIva = IVA_GENERAL } = linea
  // In a document without VAT the customer pays what is typed.
  const llevaIva = lineas.conIva(1000, linea) > 1000
  // At 16 % this is 1.16. With a factor of 1 the conversions below leave a price as it is.
  const factor = llevaIva ? 1 + tasaIva / 100 : 1
  // For display only: 6.034483 reads '6.03' net and '7.00' with VAT. Reading it back would lose
  // decimals, which is why `neto` is kept apart.
  const enTexto = (precio: number, conIva: boolean) =>
    (conIva ? redondear2(precio * factor) : precio).toFixed(2)

  // To its last decimal, whatever the field shows of it: who changes nothing changes nothing.
  const [neto, setNeto] = useState<number | undefined>(precioUnitario)
  // The remembered habit counts only in a document with VAT; elsewhere there is no switch to undo
  // it.
  const [traeIva, setTraeIva] = useState(llevaIva && buscar('PreferenciasApp').tecleaPreciosConIva)
  const [texto, setTexto] = useState(enTexto(precioUnitario, traeIva))
  // Decides what the VAT switch keeps: the net price while this is false, the typed text once it
  // is true.
  const [tecleado, setTecleado] = useState(false)

  // `conIva` can be passed because `cambiarIva` needs the new value before the state has it.
  const leer = (escrito: string, conIva = traeIva) => {
    const precio = leerDinero(escrito)
    // Six decimals let the price come back whole: 7 / 1.16 gives 6.034483, and again 7.00 with
    // VAT. Rounded to 6.03 it would return as 6.99.
    return precio !== undefined && conIva ? redondear6(precio / factor) : precio
  }
  // The restored price counts as not typed, so a later turn of the switch converts it.
  const restaurar = (precio: number) => {
    setNeto(precio)
    setTexto(enTexto(precio, traeIva))
    setTecleado(false)
  }
  const escribir = (nuevo: string) => {
    setTexto(nuevo)
    setTecleado(true)
    // Text that can't be read makes the net price undefined, and `contestar` then refuses to save.
    setNeto(leer(nuevo))
  }
  /** A price that nobody typed shows the same price the other way; a typed one is taken at its word. */
  const cambiarIva = (conIva: boolean) => {
    setTraeIva(conIva)
    // '1,160' typed at 16 % means 1000 net with the switch on and 1160 with it off, the text
    // staying the same. With nothing typed and no net price there is nothing to convert.
    if (tecleado) setNeto(leer(texto, conIva))
    else if (neto !== undefined) setTexto(enTexto(neto, conIva))
  }
  // Beside a price with VAT the others have it too.
  const dinero = (precio: number) =>
    traeIva ? `${formatearDinero(precio * factor)} c/IVA` : formatearDinero(precio)
  return { neto, llevaIva, traeIva, texto, leer, restaurar, escribir, cambiarIva, dinero }
}

/** Other prices of the same thing, beside which the new one is typed. */
function otrosPrecios(
  { lineas, linea }: Pick<PropsPrecio, 'lineas' | 'linea'>,
  dinero: (precio: number) => string,
) {
  // A line may have no article behind it; then there is no wholesale note.
  const articulo = articuloDeLinea(linea)
  const { precioMayoreo = 0, cantidadMinMayoreo = 0 } = articulo ?? {}
  const { deLinea, lista = 0 } = lineas.establecido(linea) ?? {}
  const establecido = deLinea?.precioUnitario
  // Conditions that fail leave false, 0 or undefined-like gaps, which the filter drops, so the
  // result holds only texts. The established price is left out when it equals the list price to
  // within a cent.
  return [
    lista > 0 && `Precio de lista: ${dinero(lista)}`,
    articulo &&
      precioMayoreo > 0 &&
      cantidadMinMayoreo > 0 &&
      `Mayoreo desde ${formatearCantidad(cantidadMinMayoreo)}: ${dinero(netoDeLista(precioMayoreo, articulo))}`,
    establecido !== undefined &&
      Math.abs(establecido - lista) > 0.009 &&
      `Establecido para esta cantidad: ${dinero(establecido)}`,
  ].filter(nota => typeof nota === 'string')
}

/** The unit price in this document; the catalogue keeps its own. */
export function DialogoPrecioLinea({ lineas, linea, alEscanear, cerrar }: PropsPrecio) {
  const precio = usePrecio({ lineas, linea })
  const { neto, llevaIva, traeIva, texto, dinero } = precio
  const [error, setError] = useState<string>()
  // The text on opening, kept as state because `texto` moves on with each key.
  const [inicial] = useState(texto)
  const campo = useRef<HTMLInputElement>(null)

  const pagado = neto === undefined ? 0 : lineas.conIva(neto, linea)
  // Shows the side that the field doesn't: the net price while VAT is typed in, otherwise what the
  // customer pays. At 16 %, 100 net gives the hint 116; where VAT adds nothing there is no hint.
  const ayuda =
    neto === undefined
      ? undefined
      : traeIva
        ? `Se guarda ${formatearDinero(neto)} sin IVA`
        : pagado - neto > 0.009 && `El cliente paga ${formatearDinero(pagado)} con IVA`

  // Only fills the field; the line keeps its price until it is saved.
  const restaurar = () => {
    const establecido = lineas.establecido(linea)?.deLinea.precioUnitario
    if (establecido === undefined)
      mostrarAviso('Catálogo', 'No se encontró precio de catálogo para esta línea')
    else precio.restaurar(establecido)
  }
  // Three outcomes: a text says what is wrong, '' means that the line did not take the price and
  // the dialog stays open, undefined means saved and closed. The parameter hides the outer `neto`,
  // so a scan can hand in a price of its own.
  const contestar = async (neto: number | undefined) => {
    if (neto === undefined) return 'Ingresa un costo válido'
    if (neto <= 0) return 'El costo debe ser mayor a 0'
    if (!(await lineas.cambiarPrecio(linea, neto))) return ''
    cerrar()
    return undefined
  }
  const guardar = async () => {
    const falta = await contestar(neto)
    // Set in each case, so an earlier message goes away; the notice below is only for a real text,
    // not for ''.
    setError(falta)
    if (falta) await avisoValidacion(falta)
  }
  useSiguienteEscaneo({
    titulo: nombreLineaConDetalle(linea),
    campo,
    inicial,
    // Reads the text handed over instead of the state, by the VAT switch as it stands now.
    contestar: escrito => contestar(precio.leer(escrito)),
    cerrar,
    alEscanear,
  })

  return (
    <MarcoDialogo
      titulo="Costo en este documento"
      subtitulo={`Artículo: ${nombreLineaConDetalle(linea)}`}
      cerrar={cerrar}
      principal={{ etiqueta: 'Guardar', alPresionar: guardar }}
      otras={[{ etiqueta: 'Restaurar catálogo', alPresionar: restaurar }]}
    >
      <div style={{ display: 'grid', gap: 10 }}>
        {otrosPrecios({ lineas, linea }, dinero).map(nota => (
          <span key={nota}>{nota}</span>
        ))}
        <CampoTexto
          tipo="dinero"
          etiqueta="Costo unitario"
          valor={texto}
          alCambiar={nuevo => {
            precio.escribir(nuevo)
            // A message about the former price would be wrong beside the new text.
            setError(undefined)
          }}
          error={error}
          ayuda={ayuda}
          autoFocus
          refCampo={campo}
        />
        {llevaIva && (
          <Interruptor
            etiqueta="c/IVA"
            detalle={traeIva ? 'Incluye IVA: se guarda sin IVA' : 'Toca si el precio ya trae IVA'}
            valor={traeIva}
            alCambiar={conIva => {
              precio.cambiarIva(conIva)
              // Remembered for the next price, even if this one is never saved; nothing here waits
              // for it.
              void buscar('PreferenciasApp').cambiar({ tecleaPreciosConIva: conIva })
            }}
          />
        )}
        <small>
          {buscar('PreferenciasApp').permitirPrecioMenorCatalogo
            ? 'Afecta solo esta venta/cotización.'
            : 'No se permite bajar del precio del producto. Afecta solo esta venta/cotización.'}
        </small>
      </div>
    </MarcoDialogo>
  )
}
