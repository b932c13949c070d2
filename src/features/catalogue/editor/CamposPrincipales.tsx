import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type RefObject, useEffect, useRef, useState } from 'react'
import { LARGO_NOMBRE } from '#business/article/Articulo'
import { seVeCosto } from '#business/article/visibilidad'
import { apartadasDe, sumarApartadas } from '#business/goods/apartadas'
import { ivaDeCompra } from '#business/price/precioConIva'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { enfocarCampo } from '#ui/fields/enfocarSiguiente'
import { InterruptorConIva } from '#ui/fields/InterruptorConIva'
import { Campo } from '#ui/forms/Campo'
import { contar } from '#ui/lists/NombreRegistros'
import { conDedo } from '#ui/pantalla'
import { formatearCantidad, formatearDinero, leerDinero } from '#ui/text/formato'
import { CampoCosto } from './CampoCosto'
import type { EditorArticulo } from './EditorArticulo'
import { type CampoConDueno, margenDe } from './revisarArticulo'

export const Pareja = styled('div')({
  display: 'grid',
  gridTemplateColumns: 'repeat(2, minmax(0, 1fr))',
  gap: 12,
  alignItems: 'start',
  '& > .entera': { gridColumn: '1 / -1' },
  // On a phone the switch beside a price left room for three figures of it.
  '@media (max-width: 599.95px)': {
    gridTemplateColumns: 'minmax(0, 3fr) minmax(0, 2fr)',
    // … and the buttons in a code or a stock left none for what they are for.
    '& > .con-botones': { gridColumn: '1 / -1' },
  },
})

export interface PropsCampos {
  editor: EditorArticulo
  /** Of `useFormulario`. */
  marco: RefObject<HTMLDivElement | null>
}

/** A line of a receipt also asks what its product cost. */
const pideCosto = (editor: EditorArticulo) => editor.deRenglon && !editor.completo && seVeCosto()

/** Where Enter and the scanner lead to from codes and price: on to what is still missing, not out of the form. */
function useCaminoDeTeclas({ editor, marco }: PropsCampos) {
  const { articulo, formulario: f } = editor
  const { datos } = f
  /** As the barcode was before somebody went into its field. */
  const barrasAntes = useRef(datos.codigoBarras)
  const revisarBarras = () => editor.leerCodigoBarras(f.datos.codigoBarras, barrasAntes.current)
  /** After a code: to what is still missing. */
  const seguir = () =>
    revisarBarras() && enfocarCampo(marco.current, f.datos.nombre.trim() ? 'precio' : 'nombre')
  const [enCodigo, setEnCodigo] = useState(false)
  // A scanner ends with Enter: that code is in, the form isn't done yet.
  useAtajos(
    27,
    [
      {
        tecla: 'Enter',
        accion: seguir,
        etiqueta: 'Siguiente campo',
        alEscribir: true,
        enBarra: false,
      },
    ],
    { activo: enCodigo },
  )
  const [enPrecio, setEnPrecio] = useState(false)
  /** Also one of the starter catalogue, that waits for its price. */
  const esNuevo = !articulo || (!articulo.precioVenta && !articulo.stock)
  const trasPrecio = editor.deRenglon ? 'costo' : 'existencia'
  const falta =
    esNuevo &&
    !datos.esServicio &&
    (trasPrecio !== 'costo' || pideCosto(editor)) &&
    /^0?$/.test(datos[trasPrecio].trim())
  // Without a stock every sale of it would ask whether to sell below zero, and without a cost nobody knows what it earns.
  useAtajos(
    27,
    [
      {
        tecla: 'Enter',
        accion: () => enfocarCampo(marco.current, trasPrecio),
        etiqueta: 'Siguiente campo',
        alEscribir: true,
        enBarra: false,
      },
    ],
    { activo: enPrecio && falta && Boolean(datos.precio.trim()) },
  )
  // A code scanned into a name or a price is meant for neither.
  useAtajos(27, [], {
    alEscanear: codigo => editor.leerCodigoBarras(codigo) && seguir(),
  })
  const enCampoCodigo = { alEntrar: () => setEnCodigo(true), alSalir: () => setEnCodigo(false) }
  return {
    enCampoCodigo,
    enBarras: {
      alEntrar: () => {
        barrasAntes.current = f.datos.codigoBarras
        enCampoCodigo.alEntrar()
      },
      alSalir: () => {
        revisarBarras()
        enCampoCodigo.alSalir()
      },
    },
    enPrecio: { alEntrar: () => setEnPrecio(true), alSalir: () => setEnPrecio(false) },
  }
}

/** The few fields that a product needs at the counter. */
export const CamposPrincipales = observer(({ editor, marco }: PropsCampos) => {
  const { articulo, formulario: f } = editor
  const { datos } = f
  const { enBarras, enCampoCodigo, enPrecio } = useCaminoDeTeclas({ editor, marco })
  const { enCampo } = editor
  useEffect(() => {
    if (enCampo) enfocarCampo(marco.current, enCampo)
  }, [enCampo, marco])
  const apartadas = articulo ? sumarApartadas(apartadasDe(articulo.idUuid)) : 0
  return (
    <Pareja>
      <div className="entera">
        <Campo
          de={f}
          campo="nombre"
          etiqueta="Nombre"
          pista={datos.esServicio ? 'Ej. Instalación o mantenimiento' : 'Ej. Cámara 5 MPX'}
          requerido
          // Who wants to see the rest needs no keyboard over it.
          autoFocus={!articulo && !(editor.ampliado && conDedo())}
          // What was searched for in vain is mostly half a name: the whole one takes its place.
          deNuevo={!articulo && !f.tocado}
          maximo={LARGO_NOMBRE}
          ayuda={<Tocayo editor={editor} />}
        />
      </div>
      {!datos.esServicio && (
        <div className="con-botones">
          <Campo
            de={f}
            campo="codigoBarras"
            tipo="codigo"
            sinCorreccion
            {...enBarras}
            deNuevo
            etiqueta="Código de barras"
            pista="Escanea o escribe (opcional)"
            maximo={64}
            ayuda={<DuenoDeCodigo editor={editor} campo="codigoBarras" />}
          />
        </div>
      )}
      <div className="con-botones">
        <CampoSku editor={editor} alCursor={enCampoCodigo} />
      </div>
      {/* Alone, half a row would be left empty beside it. */}
      <div className={editor.completo || pideCosto(editor) ? 'con-botones' : undefined}>
        <CampoPrecio editor={editor} alCursor={enPrecio} />
      </div>
      {pideCosto(editor) && (
        <div className="con-botones">
          <CampoCosto editor={editor} />
        </div>
      )}
      {!datos.esServicio && !editor.sinExistencia && (
        <div className={editor.completo ? 'con-botones' : undefined}>
          <Campo
            de={f}
            campo="existencia"
            etiqueta="Existencia"
            pista={datos.permiteDecimales ? `En ${datos.unidadMedida.toLowerCase()} (ej. 12.5)` : '0'}
            tipo={datos.permiteDecimales || !articulo ? 'decimal' : 'entero'}
            negativos={(articulo?.stock ?? 0) < 0}
            final={editor.completo && !datos.permiteDecimales && <UnaMasOMenos editor={editor} />}
            ayuda={
              apartadas > 0
                ? `Con ${contar(apartadas, ['apartada', 'apartadas'])}`
                : datos.variantes.length > 0 && 'Con todas sus tallas y colores'
            }
          />
        </div>
      )}
    </Pareja>
  )
})

/** Somebody has just found one more on the shelf, or one less. */
const UnaMasOMenos = observer(({ editor: { formulario: f } }: { editor: EditorArticulo }) => {
  const hay = leerDinero(f.datos.existencia) ?? 0
  const poner = (cuantas: number) => f.cambiar('existencia', formatearCantidad(cuantas))
  return (
    <>
      <BotonIcono
        icono="remove"
        etiqueta="Disminuir"
        tamano={18}
        sinTab
        deshabilitado={hay <= 0}
        alPresionar={() => poner(Math.max(Math.round(hay) - 1, 0))}
      />
      <BotonIcono
        icono="add"
        etiqueta="Aumentar"
        tamano={18}
        sinTab
        alPresionar={() => poner(Math.round(hay) + 1)}
      />
    </>
  )
})

interface PropsCampo {
  editor: EditorArticulo
  alCursor: { alEntrar: () => void; alSalir: () => void }
}

const CampoSku = observer(({ editor, alCursor }: PropsCampo) => {
  const { datos } = editor.formulario
  return (
    <Campo
      de={editor.formulario}
      campo="sku"
      tipo="codigo"
      sinCorreccion
      {...alCursor}
      etiqueta="SKU"
      pista="Tu propia clave"
      mayusculas="todas"
      maximo={40}
      ayuda={<EstadoSku editor={editor} campo="sku" />}
      final={
        datos.nombre.trim() &&
        !datos.sku && (
          <BotonIcono
            icono="auto_fix_high"
            etiqueta="Sugerir SKU"
            tamano={18}
            sinTab
            alPresionar={editor.sugerirSku}
          />
        )
      }
    />
  )
})

/** What changes most often in a product that is there already. */
const CampoPrecio = observer(({ editor, alCursor }: PropsCampo) => {
  const { articulo, formulario: f } = editor
  const { datos } = f
  const { venta } = margenDe(datos)
  return (
    <Campo
      de={f}
      campo="precio"
      etiqueta={`Precio ${editor.porKilo}${datos.conIva ? 'con' : 'sin'} IVA`}
      tipo="dinero"
      requerido
      autoFocus={articulo !== undefined && !editor.sinExistencia}
      {...alCursor}
      ayuda={
        // Among all fields the sizes tell their prices themselves.
        editor.completo
          ? datos.conIva && venta && ivaDeCompra(datos) > 0 && `Se guarda ${formatearDinero(venta)} sin IVA`
          : editor.precioPropio
      }
      final={
        editor.completo && (
          <InterruptorConIva conIva={datos.conIva} alCambiar={() => editor.alternarIva('conIva')} />
        )
      }
    />
  )
})

const Ocupado = styled('b')(({ theme: { palette } }) => ({ color: palette.error.main }))
const Libre = styled('b')(({ theme: { palette } }) => ({ color: palette.success.main, fontWeight: 600 }))

/** A hint, no more: two things may have one name. */
const Tocayo = observer(({ editor: { tocayo } }: { editor: EditorArticulo }) =>
  tocayo ? (
    <span>
      Ya hay un artículo con este nombre:{' '}
      {[
        tocayo.sku && `SKU ${tocayo.sku}`,
        tocayo.codigoBarras,
        `existencia ${formatearCantidad(tocayo.stock)}`,
      ]
        .filter(Boolean)
        .join(' · ')}
    </span>
  ) : null,
)

/** Tells at once whose a code is already: a product that comes in may be an old one. */
export const DuenoDeCodigo = observer(
  ({ editor, campo }: { editor: EditorArticulo; campo: CampoConDueno }) => {
    const dueno = editor.duenoDe(campo)
    return dueno ? <Ocupado>{dueno}</Ocupado> : null
  },
)

const LIBRE = { sku: 'SKU disponible', skuProveedor: 'SKU proveedor disponible' }

interface PropsEstadoSku {
  editor: EditorArticulo
  campo: keyof typeof LIBRE
}

export const EstadoSku = observer(({ editor, campo }: PropsEstadoSku) => {
  if (editor.duenoDe(campo)) return <DuenoDeCodigo editor={editor} campo={campo} />
  const codigo = editor.formulario.datos[campo]
  // Nobody asks whether the one that it has already is free.
  const seOfrece = editor.completo && codigo !== editor.articulo?.[campo] && codigo.trim().length > 1
  return seOfrece ? <Libre>{LIBRE[campo]}</Libre> : null
})
