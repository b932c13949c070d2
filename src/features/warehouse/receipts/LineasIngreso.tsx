/*
 * Draws the lines of a goods receipt being captured as an editable list, where quantity, cost,
 * note and position are changed in place. The data stays in the ControladorIngreso passed down as
 * ingreso: rows read from its form and send edits back by calling its methods. The list itself
 * holds the key of the row being dragged, which a row reports through alArrastrar and the list
 * items read while the pointer passes over them. Being observers, the components redraw when the
 * observable data they read changes.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useRef, useState } from 'react'
import { tieneDatosSat } from '#business/supplier/datosSat'
import { editarDatosSat } from '#features/suppliers/puertas'
import { tieneAlguno } from '#nav/access/permisos'
import { buscarOpcional } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { PasosCantidad } from '#ui/fields/PasosCantidad'
import { MiniaturaArticulo } from '#ui/images/MiniaturaArticulo'
import { FilaDeslizable } from '#ui/lists/FilaDeslizable'
import { porTema } from '#ui/porTema'
import { formatearDinero } from '#ui/text/formato'
import { articuloDe, type ControladorIngreso, type LineaCaptura, leerCosto } from './ControladorIngreso'

/**
 * The six columns take picture, name, pieces, cost, total and buttons in that order, so the
 * children of .fila must keep it. Below 768px there are four: the pieces span the last two of the
 * first row, the cost is pinned under the name, and total and buttons fill the rest of the second
 * row.
 */
const Lineas = styled('ul')(
  porTema(({ palette }) => ({
    display: 'grid',
    margin: 0,
    padding: 0,
    listStyle: 'none',
    '& li': { borderTop: `1px solid ${palette.divider}` },
    '& .fila': {
      display: 'grid',
      gridTemplateColumns: '40px minmax(0, 1fr) auto 110px 96px auto',
      alignItems: 'center',
      gap: '4px 10px',
      padding: '6px 0',
      background: palette.background.paper,
    },
    '& [draggable]': { cursor: 'grab' },
    '& .nombre': { display: 'block', fontSize: 14, fontWeight: 600, overflowWrap: 'anywhere' },
    '& small': { fontSize: 13, color: palette.text.secondary },
    '& .acciones': { display: 'flex', justifyContent: 'end' },
    '& .pasos': { justifySelf: 'end' },
    '& .total': { textAlign: 'right', fontWeight: 700, fontVariantNumeric: 'tabular-nums' },
    '@media (max-width: 767.95px)': {
      '& .fila': { gridTemplateColumns: '40px minmax(0, 1fr) auto auto', gap: '4px 8px' },
      '& .pasos': { gridColumn: 'span 2' },
      '& .costo': { gridColumn: 2 },
    },
  })),
)

/** Seen where the business makes invoices: without these keys none can name the product. */
const DatosSat = observer(({ linea: { sat = {}, ...linea } }: { linea: LineaCaptura }) => {
  // The sat of the line was split off with an empty object as default, so sat.claveProdServ can be
  // read on a line that brought none.
  const articulo = articuloDe(linea)
  // Nothing is drawn for a line without a catalogue article, for an article that has its SAT data,
  // or where ServicioModulos is absent or has cfdi off.
  if (!articulo || tieneDatosSat(articulo) || !buscarOpcional('ServicioModulos')?.activo('cfdi')) return null
  // Without a key from the XML the second entry is falsy and gets filtered out, leaving just "Sin
  // datos SAT" before the joining.
  const texto = ['Sin datos SAT', sat.claveProdServ && `el XML trae ${sat.claveProdServ}`]
  return tieneAlguno(['pag.articulos.editar', 'acc.articulos.mutar']) ? (
    <Boton
      variante="texto"
      icono="receipt_long_outlined"
      etiqueta={[...texto, 'Agregar'].filter(Boolean).join(' · ')}
      alPresionar={() => editarDatosSat(articulo, sat)}
    />
  ) : (
    <small>{texto.filter(Boolean).join(' · ')}</small>
  )
})

interface PropsLinea {
  linea: LineaCaptura
  ingreso: ControladorIngreso
  /**
   * Gets the line's key when a drag starts and undefined when it ends, dropped or not.
   */
  alArrastrar: (clave: number | undefined) => void
}

const Linea = observer(({ linea, ingreso, alArrastrar }: PropsLinea) => {
  // The cost is the text of the field, not a number; the total parses it with leerCosto and counts
  // an unreadable one as 0.
  const { clave, cantidad, costo, nota } = linea
  // A line whose article isn't found falls back to these defaults, so it still shows its quantity
  // and can be removed.
  const {
    nombre = 'Ya no está en el catálogo',
    sku = '',
    imagenUrl,
    permiteDecimales,
  } = articuloDe(linea) ?? {}
  return (
    <FilaDeslizable
      izquierda={{ icono: 'delete_outline', color: '#c62828', alDeslizar: () => ingreso.quitar(clave) }}
    >
      <div className="fila">
        {/* biome-ignore lint/a11y/noStaticElementInteractions: for the mouse; the order is only for the eye */}
        <span
          draggable
          title="Arrastra para cambiar de lugar"
          onDragStart={() => alArrastrar(clave)}
          onDragEnd={() => alArrastrar(undefined)}
        >
          <MiniaturaArticulo url={imagenUrl} lado={40} />
        </span>
        <span>
          <span className="nombre">{nombre}</span>
          <small>{[sku && `SKU ${sku}`, nota].filter(Boolean).join(' · ')}</small>
          <DatosSat linea={linea} />
        </span>
        <span className="pasos">
          <PasosCantidad
            nombre={nombre}
            cantidad={cantidad}
            decimales={permiteDecimales}
            alCambiar={nueva => ingreso.ponerCantidad(linea, nueva)}
          />
        </span>
        <span className="costo">
          <CampoTexto
            compacto
            tipo="dinero"
            pista={`Costo unitario de ${nombre}`}
            valor={costo}
            alCambiar={texto => ingreso.escribirCosto(clave, texto)}
          />
        </span>
        <span className="total">{formatearDinero(cantidad * (leerCosto(costo) ?? 0))}</span>
        <span className="acciones">
          <BotonIcono
            icono="sticky_note_2_outlined"
            etiqueta={`Nota de ${nombre}`}
            tamano={20}
            alPresionar={() => ingreso.escribirNota(linea)}
          />
          <BotonIcono
            icono="close"
            etiqueta={`Quitar ${nombre}`}
            tamano={20}
            alPresionar={() => ingreso.quitar(clave)}
          />
        </span>
      </div>
    </FilaDeslizable>
  )
})

/** What is being received: pieces and costs are put right where they stand, lines change places by their picture. */
export const LineasIngreso = observer(({ ingreso }: { ingreso: ControladorIngreso }) => {
  // Holds the line's key and not its place, because the place changes while the row is being
  // moved.
  const [arrastrada, setArrastrada] = useState<number>()
  const ultima = useRef<HTMLLIElement>(null)
  const { lineas } = ingreso.f.datos
  // The count at the last run of the effect; a ref, since changing it needn't draw again.
  const antes = useRef(lineas.length)
  // What was just typed can be put right at once; a whole paper is read from its top.
  useEffect(() => {
    // Going from 4 lines to 5 scrolls to the fifth; going from 0 to 12, or removing one, leaves
    // the view where it is.
    if (lineas.length === antes.current + 1) ultima.current?.scrollIntoView({ block: 'nearest' })
    antes.current = lineas.length
  }, [lineas.length])
  return (
    <Lineas aria-label="Líneas del ingreso">
      {lineas.map((linea, lugar) => (
        <li
          key={linea.clave}
          ref={lugar === lineas.length - 1 ? ultima : undefined}
          onDragOver={evento => {
            // Something else dragged over the list, such as a file, leaves before preventDefault,
            // so the row doesn't offer itself as a place to drop it.
            if (arrastrada === undefined) return
            evento.preventDefault()
            // The order changes during the drag, not at the drop: the dragged line takes the place
            // of the row under the pointer. Its own row is skipped, because dragover keeps firing
            // while the pointer rests there.
            if (arrastrada !== linea.clave) ingreso.mover(arrastrada, lugar)
          }}
        >
          <Linea linea={linea} ingreso={ingreso} alArrastrar={setArrastrada} />
        </li>
      ))}
    </Lineas>
  )
})
