/*
 * Draws the dialog that enters stock for one product. A controller holds its state: the form `f`,
 * whose `datos` the fields show and change, and `editor`, which tells whether the short or the
 * complete set of fields is in use. The chosen mode decides whether an amount to add or a final
 * total is typed. The components are MobX observers, so a change of mode or of that set redraws
 * the parts that read it. Saving and leaving both run through `useFormulario`, which gets the
 * caller's `cerrar`.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { Articulo } from '#business/article/Articulo'
import { seVeCosto } from '#business/article/visibilidad'
import { puedeCobrar } from '#business/drawer/puedeCobrar'
import { existenciaDe } from '#business/goods/apartadas'
import { SelectorProveedor } from '#features/suppliers/puertas'
import { useControlador } from '#nav/routes/pagina'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Boton } from '#ui/fields/Boton'
import { Interruptor } from '#ui/fields/Interruptor'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { Campo } from '#ui/forms/Campo'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { useFormulario } from '#ui/forms/useFormulario'
import { Seccion } from '#ui/pages/Seccion'
import { formatearCantidad } from '#ui/text/formato'
import { CampoCosto } from '../editor/CampoCosto'
import { CuerpoArticulo, masDatos } from '../editor/FormularioArticulo'
import { InterruptorSerie } from '../editor/InterruptorSerie'
import { AvisoGanancia, Margen } from '../editor/Margen'
import { IngresoRapido } from './IngresoRapido'

/**
 * `minmax(0, 1fr)` lets both columns shrink below the width of their content; with a plain `1fr` a
 * long label could push one wider than the other. The `>` makes `entera` work on direct children
 * only, so a full-width block must not be wrapped in another element.
 */
const Campos = styled('div')({
  display: 'grid',
  gridTemplateColumns: 'repeat(2, minmax(0, 1fr))',
  gap: 14,
  alignItems: 'start',
  '& > .entera': { gridColumn: '1 / -1' },
  '& .cantidades': { display: 'grid', gridTemplateColumns: 'repeat(4, 1fr)', gap: 8 },
})

interface PropsIngresoRapido {
  articulo: Articulo
  /**
   * A product means that it was saved; nothing means that the user left.
   */
  cerrar: (guardado?: Articulo) => void
}

/** Stock of one product, without leaving the place where it was found. */
export const DialogoIngresoRapido = observer(({ articulo, cerrar }: PropsIngresoRapido) => {
  // Passed as a function, so the hook decides when a controller is built. One built right here
  // would be new at each drawing, and what was typed would be lost.
  const entrada = useControlador('IngresoRapido', () => new IngresoRapido(articulo))
  const { f, editor } = entrada
  // `marco` goes to the body, `guardar` to the main button and `salir` to the frame, so closing
  // the dialog passes through the form instead of calling `cerrar` directly.
  const { marco, guardar, salir } = useFormulario(f, {
    alGuardar: cerrar,
    // Wrapped to drop any argument, which the caller would take for a saved product.
    cerrar: () => cerrar(),
    porPasos: editor.completo,
  })
  // One element for two places: the short body, and the section put before the complete one. It
  // reads `editor.completo` itself to decide how much to show. For a service the section is left
  // out.
  const existencia = <Existencia entrada={entrada} />
  return (
    <MarcoDialogo
      titulo={`Ingreso rápido — ${articulo.nombre}`}
      subtitulo={`Stock: ${existenciaDe(articulo)}`}
      icono="inventory_outlined"
      cerrar={salir}
      principal={{ etiqueta: 'Guardar cambios', icono: 'save_rounded', alPresionar: guardar }}
      {...masDatos(editor)}
    >
      <CuerpoArticulo
        editor={editor}
        marco={marco}
        breve={existencia}
        antes={
          !f.datos.esServicio && (
            <Seccion titulo="Lo que llegó" icono="inventory_outlined">
              {existencia}
            </Seccion>
          )
        }
      />
    </MarcoDialogo>
  )
})

interface PropsEntrada {
  entrada: IngresoRapido
}

/** How many have come, or how many there are now. */
const Cantidad = observer(({ entrada: { f, articulo } }: PropsEntrada) => {
  const { datos } = f
  // Taken from the form's data and not from `articulo`, so it follows what the form says now.
  const tipo = datos.permiteDecimales ? 'decimal' : 'entero'
  // A fragment adds no element of its own, so these blocks stay direct children of the grid and
  // `entera` works on them. The two fields need different keys: otherwise React would keep one
  // `Campo` for both modes, and `autoFocus`, which acts on mounting, would not move the cursor.
  // The quick buttons replace the amount and don't add to it: 5 and then 10 leaves 10.
  return (
    <>
      <div className="entera">
        <SelectorSegmentos
          etiqueta="Cómo se cuenta"
          valor={datos.modo}
          opciones={[
            { valor: 'ingresar', etiqueta: 'Ingresar cantidad', icono: 'add_circle_outline' },
            { valor: 'ajustar', etiqueta: 'Ajustar stock', icono: 'inventory_2_outlined' },
          ]}
          alCambiar={modo => f.cambiar('modo', modo)}
        />
      </div>
      <div className="entera">
        {datos.modo === 'ingresar' ? (
          // Each is a field of its own: the one that was chosen gets the cursor.
          <Campo
            key="cantidad"
            de={f}
            campo="cantidad"
            etiqueta="Cantidad a ingresar"
            pista="Vacío = solo guardar datos del producto"
            tipo={tipo}
            autoFocus
          />
        ) : (
          <Campo
            key="objetivo"
            de={f}
            campo="objetivo"
            etiqueta="Stock total que debe quedar"
            ayuda={`Ej.: actual ${formatearCantidad(articulo.stock)} → escribe 20 para dejar 20 en inventario`}
            tipo={tipo}
            autoFocus
          />
        )}
      </div>
      {datos.modo === 'ingresar' && (
        <div className="entera cantidades">
          {['1', '5', '10', '25'].map(cantidad => (
            <Boton
              key={cantidad}
              variante="tonal"
              etiqueta={cantidad}
              alPresionar={() => f.cambiar('cantidad', cantidad)}
            />
          ))}
        </div>
      )}
    </>
  )
})

/** How many there are; while nothing else is shown, also what changes most when goods come. */
const Existencia = observer(({ entrada }: PropsEntrada) => {
  const { f, editor } = entrada
  const { datos } = f
  const tipo = datos.permiteDecimales ? 'decimal' : 'entero'
  // Prepared once because it stands in one of two places: after the supplier in the complete form,
  // after the margin in the short one. If one of the conditions fails, it is false and React draws
  // nothing.
  const pago = entrada.esCompra && seVeCosto() && puedeCobrar() && (
    <div className="entera">
      <Interruptor
        etiqueta="Pagada con efectivo de la caja"
        valor={datos.deCaja}
        alCambiar={valor => f.cambiar('deCaja', valor)}
      />
    </div>
  )
  // The order of the children makes the pairs of the two-column grid. In the short form of a
  // purchase with visible cost, the supplier takes one column and the cost the other, then price
  // and minimum stock share the next row. Where the cost isn't drawn here, the supplier gets
  // `entera` and fills the row, so no gap is left beside it.
  return (
    <Campos>
      <Cantidad entrada={entrada} />
      {entrada.esCompra && entrada.conProveedores && (
        // Beside its cost, where that stands here.
        <div className={editor.completo || !seVeCosto() ? 'entera' : undefined}>
          <MarcoDeCampo de={f} campo="deQuien">
            {campo => <SelectorProveedor {...campo} indispensable />}
          </MarcoDeCampo>
        </div>
      )}
      {editor.completo && pago}
      {!editor.completo && (
        <>
          {entrada.esCompra && seVeCosto() && <CampoCosto editor={editor} />}
          <Campo
            de={f}
            campo="precio"
            etiqueta={`Precio ${editor.porKilo}con IVA`}
            tipo="dinero"
            ayuda={editor.precioPropio}
          />
          <Campo de={f} campo="stockMinimo" etiqueta="Stock mínimo" pista="0 = sin alerta" tipo={tipo} />
          {entrada.esCompra && seVeCosto() && (
            <div className="entera">
              <Margen datos={datos} />
              <AvisoGanancia datos={datos} />
            </div>
          )}
          {pago}
          <div className="entera">
            <Campo
              de={f}
              campo="ubicacion"
              etiqueta="Ubicación en almacén"
              pista="Pasillo / anaquel / nivel (ej. A-3-2). Opcional"
              icono="shelves"
              mayusculas="todas"
              maximo={40}
            />
          </div>
          <div className="entera">
            <MarcoDeCampo de={f} campo="controlaSerie">
              {campo => <InterruptorSerie {...campo} />}
            </MarcoDeCampo>
          </div>
        </>
      )}
    </Campos>
  )
})
