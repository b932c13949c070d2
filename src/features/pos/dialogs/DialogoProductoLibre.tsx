/*
 * Collects concept, quantity and unit price of a line outside the catalogue and hands them to
 * cerrar as numbers. The fields stay texts in a Formulario: revisarProductoLibre has to accept
 * them before guardar turns them into amounts, and alGuardar then takes the tax out of a price
 * that was typed with it. Button and Enter share agregar, which leads to a price of zero that
 * nobody looked at before it saves. A scanned code either stays here as a stray one, or goes on to
 * alEscanear while the dialog saves what was begun or closes empty.
 */
import { observer } from 'mobx-react-lite'
import { type FocusEvent, useRef } from 'react'
import { redondear6 } from '#data/database/valores'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import type { SiguienteEscaneo } from '#ui/dialogs/entreEscaneos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { enfocarCampo } from '#ui/fields/enfocarSiguiente'
import { Interruptor } from '#ui/fields/Interruptor'
import { Campo } from '#ui/forms/Campo'
import { type Falla, Formulario } from '#ui/forms/Formulario'
import { useFormulario } from '#ui/forms/useFormulario'
import { CANTIDAD_MAXIMA, formatearCantidad, formatearDinero, leerDinero } from '#ui/text/formato'
import { ES_DEMASIADO } from '../lines/lineas'

export interface ProductoLibre {
  readonly descripcion: string
  readonly cantidad: number
  readonly precioUnitario: number
}

interface Textos {
  concepto: string
  cantidad: string
  precio: string
}

/**
 * The price here is also the mark of one that nobody typed: faltaPrecio compares with this very
 * text, so '0.00' would count as typed.
 */
const VACIO: Textos = { concepto: '', cantidad: '1', precio: '0' }
const titulo = 'Validación'

/** The first field that is wrong, and why. */
function revisarProductoLibre({ concepto, cantidad, precio }: Textos): Falla<Textos> | undefined {
  if (!concepto.trim()) return { campo: 'concepto', mensaje: 'Escribe el concepto del producto', titulo }
  if (concepto.trim().length > 600) return { campo: 'concepto', mensaje: 'Máximo 600 caracteres', titulo }
  // An amount that can't be read counts as 0 and fails together with zero and negative quantities.
  if ((leerDinero(cantidad) ?? 0) <= 0) return { campo: 'cantidad', mensaje: 'Cantidad inválida', titulo }
  // The fallback is -1 here, because a price of 0 is allowed and only an unreadable or negative
  // one may fail.
  if ((leerDinero(precio) ?? -1) < 0) return { campo: 'precio', mensaje: 'Precio inválido', titulo }
  // Both amounts were read without failing above, so neither can be missing in this product.
  if (leerDinero(cantidad)! * leerDinero(precio)! >= CANTIDAD_MAXIMA)
    return { campo: 'precio', mensaje: ES_DEMASIADO, titulo }
}

const nuevoFormulario = ({ concepto, cantidad }: NonNullable<PropsProductoLibre['buscado']>) =>
  new Formulario<Textos, ProductoLibre>(
    { ...VACIO, concepto, cantidad: formatearCantidad(cantidad) },
    {
      revisar: revisarProductoLibre,
      // The texts are read once more here; the assertions hold only because revisar refuses
      // whatever leerDinero can't read.
      guardar: async ({ concepto, cantidad, precio }) => ({
        descripcion: concepto.trim().toUpperCase(),
        cantidad: leerDinero(cantidad)!,
        precioUnitario: leerDinero(precio)!,
      }),
    },
  )

interface PropsProductoLibre extends SiguienteEscaneo {
  /** What the customer pays for something at that price. */
  conIva: (precio: number) => number
  /** What the catalogue was searched for in vain. */
  buscado?: { concepto: string; cantidad: number }
  /**
   * Without a product nothing is added: that is how the dialog answers when it is dismissed, or
   * when a code is scanned before anything was begun.
   */
  cerrar: (producto?: ProductoLibre) => void
}

/** A line for the document that is no article of the catalogue. */
export const DialogoProductoLibre = observer(
  ({ conIva, buscado = { concepto: '', cantidad: 1 }, alEscanear, cerrar }: PropsProductoLibre) => {
    const de = useControlador('FormularioProductoLibre', () => nuevoFormulario(buscado))
    const preferencias = buscar('PreferenciasApp')
    // With a tax of 16 % conIva(1000) is 1160 and the factor 1.16. Asking for 1000 instead of 1
    // makes any rounding inside conIva weigh a thousand times less.
    const factor = conIva(1000) / 1000
    // Where no tax is added the preference is ignored, and its switch below isn't drawn either.
    const traeIva = factor > 1 && preferencias.tecleaPreciosConIva
    const { marco, guardar } = useFormulario(de, {
      // A price of 116 typed with a tax of 16 % leaves as 100.
      alGuardar: libre =>
        cerrar(traeIva ? { ...libre, precioUnitario: redondear6(libre.precioUnitario / factor) } : libre),
    })
    const { precio } = de.datos
    // A click on the button takes the cursor out of the field.
    const vePrecio = useRef(false)
    // Focus events bubble in React, so one handler on the grid hears all fields. Entering another
    // one, or the switch, makes the price count as not looked at again.
    const anotarCampo = ({ target }: FocusEvent) => {
      vePrecio.current = target.closest('[data-campo=precio]') !== null
    }
    // Enter behind the words leads to the price; only a price that was looked at may be nothing.
    const faltaPrecio = () =>
      de.datos.concepto.trim() && de.datos.precio === VACIO.precio && !vePrecio.current
    // Moving the cursor sets vePrecio through anotarCampo, so the next Enter saves even a price of
    // 0. With an empty concept faltaPrecio is falsy, and guardar gets to say what is missing.
    const agregar = () => (faltaPrecio() ? enfocarCampo(marco.current, 'precio') : guardar())
    const seguir = async (codigo: string) => {
      // The code has just left the field, which still says that it is no amount.
      await new Promise(dibujado => setTimeout(dibujado))
      // What is half written has to be finished first, and he is told so.
      const empezado = de.tocado || buscado.concepto !== ''
      // An unfinished line keeps the dialog open, and alEscanear never gets the code.
      if (empezado && (faltaPrecio() || revisarProductoLibre(de.datos)))
        return teclado.ganchos.codigoSuelto?.(codigo)
      // The next article is passed on first; then a line that was begun is saved, which closes the
      // dialog with it.
      alEscanear?.(codigo)
      return empezado ? guardar() : cerrar()
    }
    useAtajos(
      27,
      [{ tecla: 'Enter', accion: agregar, etiqueta: 'Agregar', alEscribir: true, enBarra: false }],
      { alEscanear: alEscanear && seguir },
    )

    return (
      <MarcoDialogo
        titulo="Producto libre"
        subtitulo="Se agrega al documento sin catálogo ni inventario, como un renglón de la cinta."
        icono="edit_note_rounded"
        ancho={460}
        cerrar={() => cerrar()}
        principal={{ etiqueta: 'Agregar', alPresionar: agregar }}
      >
        <div
          ref={marco}
          role="none"
          onFocus={anotarCampo}
          style={{ display: 'grid', gap: 12, gridTemplateColumns: '1fr 1fr' }}
        >
          <div style={{ gridColumn: '1 / -1' }}>
            <Campo
              de={de}
              campo="concepto"
              etiqueta="Concepto / descripción"
              pista="Concepto"
              mayusculas="todas"
              deNuevo={!de.tocado}
              autoFocus
            />
          </div>
          <Campo de={de} campo="cantidad" etiqueta="Cantidad" tipo="decimal" negativos />
          <Campo
            de={de}
            campo="precio"
            etiqueta="Precio unitario"
            tipo="dinero"
            negativos
            ayuda={factor > 1 && !traeIva && `Con IVA: ${formatearDinero(conIva(leerDinero(precio) ?? 0))}`}
          />
          {factor > 1 && (
            <div style={{ gridColumn: '1 / -1' }}>
              <Interruptor
                etiqueta="El precio ya trae IVA"
                valor={traeIva}
                alCambiar={tecleaPreciosConIva => void preferencias.cambiar({ tecleaPreciosConIva })}
              />
            </div>
          )}
        </div>
      </MarcoDialogo>
    )
  },
)
