/*
 * Renders the editor's fields for stock, storage and supplier, and a separate section for goods
 * that are weighed. Both sections bind to the same form, where some fields, such as usaBascula and
 * perecedero, can be reached from either one. Which fields appear depends on the form's data, on
 * the editor's porPeso, on what the user may see and on the modules in use. Most fields write
 * straight to the form, while the unit, the decimals and one of the scale switches go through
 * methods of the editor.
 */
import { observer } from 'mobx-react-lite'
import { seVeProveedor } from '#business/article/visibilidad'
import { proveedoresDisponibles } from '#business/supplier/proveedoresDisponibles'
import { SelectorProveedor } from '#features/suppliers/puertas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { Desplegable } from '#ui/fields/Desplegable'
import { Interruptor } from '#ui/fields/Interruptor'
import { Campo } from '#ui/forms/Campo'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { Seccion } from '#ui/pages/Seccion'
import { DuenoDeCodigo, EstadoSku, Pareja } from './CamposPrincipales'
import { CampoTasaIva } from './CampoTasaIva'
import type { EditorArticulo } from './EditorArticulo'
import { InterruptorSerie } from './InterruptorSerie'

/**
 * The order here is the order in the dropdown.
 */
const UNIDADES = ['PIEZA', 'METRO', 'KG', 'LITRO', 'CAJA', 'PAQUETE', 'ROLLO']

/** Who types "kilo" finds it, too. */
const opcionUnidad = (valor: string) => ({
  valor,
  etiqueta: valor,
  detalle: valor === 'KG' ? 'Kilogramo' : undefined,
})

/** How it is counted, where it lies and when to buy more of it. */
export const SeccionInventario = observer(({ editor }: { editor: EditorArticulo }) => {
  // The whole editor is kept, not just its form, because cambiarUnidad, cambiarDecimales and
  // porPeso belong to it.
  const f = editor.formulario
  const { unidadMedida } = f.datos
  // A product may carry a unit that is not in the list. It is then put in front, so that the
  // dropdown has an option for the current value: 'PIEZA' leaves the seven as they are, while
  // 'PAR' gives eight with 'PAR' first.
  const unidades = UNIDADES.includes(unidadMedida) ? UNIDADES : [unidadMedida, ...UNIDADES]
  // Where the editor has its own method for a change, alCambiar must stand after the spread of
  // campo, or the frame's handler would win. The scale switch needs the unit KG, and the expiry
  // fields need the module 'lotes'. Both are left out when porPeso is true, as SeccionBascula has
  // switches for the same fields.
  return (
    <Seccion titulo="Inventario y almacén" icono="warehouse_outlined">
      <Pareja>
        <Campo
          de={f}
          campo="stockMinimo"
          etiqueta="Stock mínimo"
          pista="0 = sin alerta"
          tipo={f.datos.permiteDecimales ? 'decimal' : 'entero'}
        />
        <MarcoDeCampo de={f} campo="unidadMedida">
          {campo => (
            <Desplegable
              {...campo}
              etiqueta="Unidad"
              opciones={unidades.map(opcionUnidad)}
              alCambiar={editor.cambiarUnidad}
            />
          )}
        </MarcoDeCampo>
        <div className="entera">
          <Campo
            de={f}
            campo="ubicacion"
            etiqueta="Ubicación en almacén"
            pista="Pasillo / anaquel / nivel (ej. A-3-2)"
            icono="shelves"
            mayusculas="todas"
            maximo={40}
          />
        </div>
        {seVeProveedor() && <CamposProveedor editor={editor} />}
      </Pareja>
      <MarcoDeCampo de={f} campo="permiteDecimales">
        {campo => (
          <Interruptor
            {...campo}
            alCambiar={editor.cambiarDecimales}
            etiqueta="Con decimales"
            detalle="Ej. cable por metro"
          />
        )}
      </MarcoDeCampo>
      {unidadMedida === 'KG' && !editor.porPeso && (
        <MarcoDeCampo de={f} campo="usaBascula">
          {campo => (
            <Interruptor {...campo} etiqueta="Se pesa en báscula" detalle="Al venderlo se piden los kilos" />
          )}
        </MarcoDeCampo>
      )}
      {!editor.porPeso && moduloEnUso('lotes') && <CamposCaducidad editor={editor} />}
      <MarcoDeCampo de={f} campo="controlaSerie">
        {campo => <InterruptorSerie {...campo} />}
      </MarcoDeCampo>
    </Seccion>
  )
})

/** Yoghurt and medicine don't keep either, in shops that weigh nothing. */
const CamposCaducidad = observer(({ editor: { formulario: f } }: { editor: EditorArticulo }) => (
  <>
    <MarcoDeCampo de={f} campo="perecedero">
      {campo => (
        <Interruptor {...campo} etiqueta="Perecedero" detalle="Al ingresarlo se anota cuándo caduca" />
      )}
    </MarcoDeCampo>
    {f.datos.perecedero && (
      <Campo de={f} campo="vidaUtilDias" etiqueta="Vida útil (días)" pista="Ej. 7" tipo="entero" />
    )}
  </>
))

/** Who brings it, and what it is called there. */
const CamposProveedor = observer(({ editor }: { editor: EditorArticulo }) => {
  // The caller has already checked seVeProveedor, so this doesn't ask again. Whoever uses it
  // elsewhere has to make that check too.
  const f = editor.formulario
  // The supplier can be picked only where proveedoresDisponibles says so, but the two codes can be
  // typed either way. They are written in capitals and without correction, since a spelling aid
  // would spoil a code such as HFW1801TLMN-IL.
  return (
    <>
      {proveedoresDisponibles() && (
        <div className="entera">
          <MarcoDeCampo de={f} campo="proveedor">
            {campo => <SelectorProveedor {...campo} etiqueta="Proveedor preferido" />}
          </MarcoDeCampo>
        </div>
      )}
      <Campo
        de={f}
        campo="skuProveedor"
        etiqueta="SKU proveedor"
        pista="Ej. HFW1801TLMN-IL"
        ayuda={<EstadoSku editor={editor} campo="skuProveedor" />}
        mayusculas="todas"
        sinCorreccion
        maximo={60}
      />
      <Campo
        de={f}
        campo="claveProveedor"
        etiqueta="Clave proveedor"
        pista="Ej. B2400"
        mayusculas="todas"
        sinCorreccion
        maximo={60}
      />
    </>
  )
})

/** For what is weighed and sold at the day's price. */
export const SeccionBascula = observer(({ editor }: { editor: EditorArticulo }) => {
  // This section does not look at porPeso itself, so whether it belongs on the page is up to
  // whoever renders it.
  const f = editor.formulario
  // Turning the scale on or off goes through editor.cambiarBascula here, while the switch in
  // SeccionInventario uses the handler of its frame. The shelf life is shown whether or not
  // perecedero is on, unlike in CamposCaducidad, where the switch reveals it.
  return (
    <Seccion titulo="Báscula y precios del día" icono="scale_outlined">
      <MarcoDeCampo de={f} campo="usaBascula">
        {campo => <Interruptor {...campo} alCambiar={editor.cambiarBascula} etiqueta="Se pesa en báscula" />}
      </MarcoDeCampo>
      <MarcoDeCampo de={f} campo="perecedero">
        {campo => <Interruptor {...campo} etiqueta="Perecedero" />}
      </MarcoDeCampo>
      <Pareja>
        <Campo
          de={f}
          campo="plu"
          etiqueta="PLU de báscula"
          pista="Ej. 45"
          tipo="entero"
          ayuda={<DuenoDeCodigo editor={editor} campo="plu" />}
        />
        <Campo de={f} campo="vidaUtilDias" etiqueta="Vida útil (días)" pista="Ej. 7" tipo="entero" />
        <Campo de={f} campo="kilosPorEmpaque" etiqueta="Kilos por empaque" pista="Ej. 1.5" tipo="decimal" />
        <Campo de={f} campo="precioEmpaque" etiqueta="Precio del empaque con IVA" tipo="dinero" />
        <Campo
          de={f}
          campo="margenObjetivo"
          etiqueta="Margen objetivo (% del precio)"
          pista="Ej. 20"
          tipo="decimal"
        />
        <Campo de={f} campo="calidad" etiqueta="Calidad" pista="Primera, segunda…" maximo={40} />
        <CampoTasaIva editor={editor} />
      </Pareja>
    </Seccion>
  )
})
