/*
 * Lets the sizes and colours of a product be typed one after another and lists those already
 * there. A single set of fields serves for adding and for correcting: the editor's variante holds
 * what is being typed, its faults and which size is under correction, while the finished sizes are
 * in the form's data. useCaptura ties those fields to the keyboard and the scanner, and each row
 * of the list can send its size back up to the fields or remove it.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useRef, useState } from 'react'
import { detalleVariante, type VarianteProducto } from '#business/article/VarianteProducto'
import { seVeCosto } from '#business/article/visibilidad'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { enfocarSiguiente } from '#ui/fields/enfocarSiguiente'
import { Interruptor } from '#ui/fields/Interruptor'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { Seccion } from '#ui/pages/Seccion'
import { conMiles, formatearCantidad } from '#ui/text/formato'
import { Pareja } from './CamposPrincipales'
import type { CampoVariante } from './CapturaVariante'
import { leerPrecio } from './cambiosArticulo'
import { textoPrecio } from './DatosArticulo'
import type { EditorArticulo } from './EditorArticulo'

/**
 * The text takes the room that is left and may shrink below its natural width, so the two buttons
 * stay within the row. The tint marks the size that is being corrected.
 */
const Lista = styled('ul')(({ theme: { palette } }) => ({
  margin: 0,
  padding: 0,
  listStyle: 'none',
  '& li': {
    display: 'flex',
    alignItems: 'center',
    gap: 8,
    borderTop: `1px solid ${palette.divider}`,
    '& small': { flex: '1 1 0', minWidth: 0, fontSize: 13, color: palette.text.secondary },
    '& b': { fontWeight: 600 },
    '&.corregida': { backgroundColor: palette.marca.suave },
  },
}))

/** The size that is being typed: its fields, and how Enter and the scanner lead through them. */
function useCaptura({ variante: captura }: EditorArticulo) {
  // What is typed stays in the capture, outside the form's variantes, until agregar accepts it.
  const { datos, fallas } = captura
  const campos = useRef<HTMLDivElement>(null)
  const talla = useRef<HTMLInputElement>(null)
  // True while the cursor is in one of these fields.
  const [dentro, setDentro] = useState(false)
  // Once the size is accepted, the cursor goes back to the first field for the next one. If it is
  // refused, the cursor goes to the first field marked invalid, or to the size when none is
  // marked.
  const agregar = () => {
    const falta = captura.agregar()
      ? undefined
      : campos.current?.querySelector<HTMLElement>('[aria-invalid=true]')
    ;(falta ?? talla.current)?.focus()
  }

  // The scanner is listened to only while the cursor is in these fields. Otherwise a code scanned
  // for another part of the form would end up on a size.
  useAtajos(28, [], {
    activo: dentro,
    // The code goes to the barcode field whichever field the cursor is in, and the size is added
    // at once. Writing has to come first, or the size would be added without its code.
    alEscanear: codigo => {
      captura.escribir('codigoBarras', codigo)
      agregar()
    },
  })

  // Gives a text field all it needs for one value of the capture. It is spread into the field
  // first, so that the label and the type can follow.
  const campo = (clave: CampoVariante) => ({
    valor: datos[clave],
    alCambiar: (valor: string) => captura.escribir(clave, valor),
    error: fallas[clave],
    // Going from one field to the next leaves the first and then enters the second, so dentro ends
    // up true and the scanner stays on.
    alEntrar: () => setDentro(true),
    alSalir: () => setDentro(false),
    // Enter moves on within the box held by campos. Only when enfocarSiguiente finds nowhere to go
    // is the size added.
    alEnviar: () => enfocarSiguiente(campos.current) || agregar(),
  })
  return { campos, talla, campo, agregar }
}

/** Sizes and colours, each with a stock, and with a code of its own where it has one. */
export const SeccionVariantes = observer(({ editor }: { editor: EditorArticulo }) => {
  // With deRenglon there is no field for the stock, and the rows don't mention it either.
  const { formulario: f, variante: captura, deRenglon } = editor
  const { corregida } = captura
  // A size's own cost needs both mismoCosto off and the right to see costs. Its own price needs
  // only mismoPrecio off.
  const { variantes, mismoCosto, mismoPrecio, permiteDecimales, conIva, costoConIva } = f.datos
  const { campos, talla, campo, agregar } = useCaptura(editor)
  return (
    <Seccion
      titulo="Tallas y colores"
      subtitulo="Costo y precio compartidos o por variante; código de barras propio opcional"
      icono="palette_outlined"
    >
      {seVeCosto() && (
        <MarcoDeCampo de={f} campo="mismoCosto">
          {comun => <Interruptor {...comun} etiqueta="Mismo costo en todas las variantes" />}
        </MarcoDeCampo>
      )}
      <MarcoDeCampo de={f} campo="mismoPrecio">
        {comun => <Interruptor {...comun} etiqueta="Mismo precio en todas las variantes" />}
      </MarcoDeCampo>
      {/* Enter leads from the size to its last field, and from there to the next size; with nothing typed it leads on. */}
      <div ref={campos} data-enter-propio={captura.escrita ? '' : undefined}>
        {/* One of two labels may take two lines. */}
        <Pareja style={{ alignItems: 'end' }}>
          <CampoTexto
            {...campo('talla')}
            etiqueta="Talla"
            pista="Ej. CH, M, G"
            mayusculas="todas"
            refCampo={talla}
          />
          <CampoTexto {...campo('color')} etiqueta="Color" pista="Ej. Blanco, Negro" />
          {!mismoCosto && seVeCosto() && (
            <CampoTexto
              {...campo('costo')}
              etiqueta={`Costo de esta variante ${costoConIva ? 'con' : 'sin'} IVA`}
              tipo="dinero"
            />
          )}
          {!mismoPrecio && (
            <CampoTexto
              {...campo('precio')}
              etiqueta={`Precio de esta variante ${conIva ? 'con' : 'sin'} IVA`}
              tipo="dinero"
            />
          )}
          {!deRenglon && (
            <CampoTexto
              {...campo('existencia')}
              etiqueta="Existencia de esta variante"
              pista="0"
              tipo={permiteDecimales ? 'decimal' : 'entero'}
            />
          )}
          <CampoTexto
            {...campo('codigoBarras')}
            etiqueta="Código de barras de esta variante"
            pista="Opcional"
            tipo="codigo"
          />
        </Pareja>
      </div>
      <div style={{ display: 'flex', gap: 8 }}>
        <Boton
          icono={corregida ? 'check' : 'add'}
          etiqueta={corregida ? 'Corregir variante' : 'Agregar variante'}
          alPresionar={agregar}
        />
        {corregida && (
          <Boton variante="texto" etiqueta="Dejarla igual" alPresionar={() => captura.vaciar()} />
        )}
      </div>
      {variantes.length > 0 && (
        <Lista>
          {variantes.map(variante => (
            <FilaVariante
              key={variante.idUuid}
              editor={editor}
              variante={variante}
              alCorregir={() => {
                // Fills the fields before the cursor goes there. The buttons above then offer to
                // correct this size or to leave it as it is.
                captura.corregir(variante)
                talla.current?.focus()
              }}
            />
          ))}
        </Lista>
      )}
    </Seccion>
  )
})

interface PropsFila {
  editor: EditorArticulo
  variante: VarianteProducto
  /**
   * Comes from the section, which holds the reference to the size field that gets the cursor.
   */
  alCorregir: () => void
}

/**
 * The line under the name is joined from the parts that exist, as in "Exist. 0 · Precio $232.00
 * con IVA". A missing price or barcode is filtered out, so no stray separator is left.
 */
const FilaVariante = observer(({ editor, variante, alCorregir }: PropsFila) => {
  // A shared price hides a size's own without erasing it, so turning mismoPrecio off brings it
  // back. A price of 0 counts as its own, because only a missing one falls back to the product's.
  const { datos } = editor.formulario
  /** One without a price of its own is sold at the product's. */
  const precio = (datos.mismoPrecio ? undefined : variante.precio) ?? leerPrecio(datos.precio, datos)
  // Also goes into the labels of both buttons, so that those of different rows can be told apart.
  const nombre = detalleVariante(variante.talla, variante.color)
  return (
    <li className={editor.variante.corregida === variante.idUuid ? 'corregida' : undefined}>
      <b>{nombre}</b>
      <small>
        {[
          !editor.deRenglon && `Exist. ${formatearCantidad(variante.stock)}`,
          precio !== undefined &&
            `Precio $${conMiles(textoPrecio(precio, datos.conIva, datos))} ${datos.conIva ? 'con' : 'sin'} IVA`,
          variante.codigoBarras,
        ]
          .filter(Boolean)
          .join(' · ')}
      </small>
      <BotonIcono
        icono="edit_outlined"
        etiqueta={`Corregir variante ${nombre}`}
        tamano={18}
        alPresionar={alCorregir}
      />
      <BotonIcono
        icono="close"
        etiqueta={`Quitar variante ${nombre}`}
        tamano={18}
        alPresionar={() => editor.quitarVariante(variante)}
      />
    </li>
  )
})
