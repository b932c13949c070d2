/*
 * Draws one row of the catalogue tree and lets its record be dragged onto another row. The dragged
 * record lives in the shared controller, so each row can work out for itself what a drop on it
 * would do, while whether the pointer is over a row is that row's own state. A drop clears the
 * drag, hands both records to ponerEn and then has the tree show the record that comes back. The
 * row's text gives way to the effect of the drop while the pointer is over a row that can take it.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type DragEvent, useEffect, useState } from 'react'
import { intentar } from '#ui/dialogs/intentar'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { porTema } from '#ui/porTema'
import { velo } from '#ui/temas'
import { Icono } from '#ui/text/Icono'
import { enRenglones, enUnRenglon } from '#ui/text/recorte'
import { esGlobales } from '../ArbolTaxonomia'
import { ponerEn } from '../accionesTaxonomia'
import { type Efecto, TODOS_LOS_DEPARTAMENTOS } from '../destinos'
import { ARRASTRE, participio, TEXTOS } from '../textosTaxonomia'
import type { ControladorJerarquiaEtiquetas, FilaArbol } from './ControladorJerarquiaEtiquetas'
import { useColorNivel } from './LeyendaNiveles'
import { agregarEn, opcionesDe } from './opcionesFila'

/**
 * Depth and colour come in as the custom properties --nivel and --color that the row sets inline,
 * so one set of styles serves all rows: level 2 is indented by 2 × 22 = 44 px. Both have to be
 * set, since the margin, the left border and the drop outline are made of them.
 */
const Marco = styled('div')(
  porTema(({ palette }) => ({
    display: 'flex',
    alignItems: 'center',
    gap: 6,
    height: '100%',
    padding: '0 4px 0 0',
    marginLeft: 'calc(var(--nivel) * 22px)',
    borderBottom: `1px solid ${palette.divider}`,
    borderLeft: '3px solid var(--color)',
    backgroundColor: palette.background.paper,
    fontSize: 14,
    '& .abrir': { padding: 4, '@media (pointer: coarse)': { minWidth: 40 } },
    '& .abrir:disabled': { visibility: 'hidden' },
    '& .icono-nivel': { display: 'flex', color: 'var(--color)' },
    '& .nombre': enUnRenglon,
    '& .nombre.lugar': { fontWeight: 600 },
    '& small': { flexShrink: 0, fontSize: 13, color: palette.text.secondary },
    '& .textos': { display: 'contents' },
    // Beside its buttons half a name is left, and what it is would have no room.
    '@media (max-width: 767.95px)': {
      '& .textos': { display: 'block', flex: '1 1 0', minWidth: 0 },
      '& .nombre': { ...enRenglones(2), whiteSpace: 'normal', overflowWrap: 'anywhere', lineHeight: '16px' },
      '& small': { ...enUnRenglon, display: 'block', lineHeight: '16px' },
    },
    '& .acciones': { display: 'flex', marginLeft: 'auto', flexShrink: 0 },
    '& .acciones button': { padding: 6 },
    // Without a frame: that is the cursor's.
    '&.a-mano': { backgroundColor: `color-mix(in srgb, var(--color) 10%, ${palette.background.paper})` },
    '&.oculta': { opacity: 0.62 },
    '&[draggable=true]': { cursor: 'grab' },
    '&.arrastrada': { opacity: 0.35 },
    '&.recibe': { outline: '1.5px dashed var(--color)', outlineOffset: -2 },
    '&.recibe.encima': { backgroundColor: velo(palette.marca.acento, 0.22), outlineStyle: 'solid' },
    '&.recibe.encima small': { color: palette.text.primary, fontWeight: 700 },
  })),
)

interface PropsFila {
  fila: FilaArbol
  jerarquia: ControladorJerarquiaEtiquetas
}

/**
 * Completes "Suelta aquí → …" for each effect: dropping on Marca reads "Marca" for a move and
 * "subgrupo de Marca" for a group that becomes a subgroup. The Record type makes a new Efecto ask
 * for its words here.
 */
const AL_SOLTAR: Record<Efecto, (lugar: string) => string> = {
  mover: lugar => lugar,
  aSubgrupo: lugar => `subgrupo de ${lugar}`,
  aGrupo: () => 'convertir en grupo',
}

/** Whoever only passes over a row on the way to another one wants the tree to stay as it is. */
const ESPERA_MS = 700

/** A record is dragged onto the one it shall belong to; a closed one opens while something is held over it. */
function useArrastre({ fila, jerarquia }: PropsFila) {
  const { nodo, clave, hijos, abierta } = fila
  const [encima, setEncima] = useState(false)
  const { arrastrado } = jerarquia
  // The check for undefined matters: without it the row over the global groups, which has no
  // record, would count as dragged whenever nothing is.
  const arrastrada = nodo !== undefined && arrastrado === nodo
  // Worked out while the observer renders, so rows gain and lose their mark as soon as a drag
  // starts or ends.
  const efecto = jerarquia.efectoSobre(fila)
  // Doesn't ask for `efecto`: a closed row that can't take the record itself still opens, as the
  // right place may lie below it.
  const seAbre = encima && arrastrado !== undefined && !arrastrada && !abierta && hijos > 0
  useEffect(() => {
    if (!seAbre) return
    const espera = setTimeout(() => jerarquia.abrir(clave), ESPERA_MS)
    // Leaving the row, dropping or ending the drag turns `seAbre` false, and this cleanup stops
    // the timer before the row opens.
    return () => clearTimeout(espera)
  }, [seAbre, jerarquia, clave])
  const salir = (evento: DragEvent) => {
    // The browser fires dragleave also when the pointer passes from the row onto something inside
    // it. relatedTarget is what is entered; only when that lies outside, or is null, has the row
    // been left.
    if (!evento.currentTarget.contains(evento.relatedTarget as Node | null)) setEncima(false)
  }
  const soltar = async () => {
    setEncima(false)
    // Cleared before the wait, so that no row stays marked as a target meanwhile. `arrastrado` was
    // read at render and still holds the record for the next line.
    jerarquia.arrastrar(undefined)
    // Without `nodo` the drop was on the top row, which means for all departments.
    const movido = arrastrado && (await ponerEn(arrastrado, nodo))
    // mostrar opens the places above the record, which may lie in a closed branch now.
    if (movido) jerarquia.mostrar(movido)
  }
  // `clases` may hold false or undefined; FilaTaxonomia filters them out before joining. `efecto`
  // is passed on only while the pointer is over the row, whereas the class 'recibe' marks all
  // possible targets from the start of the drag.
  return {
    clases: [arrastrada && 'arrastrada', efecto && 'recibe', encima && 'encima'],
    efecto: encima ? efecto : undefined,
    manejo: {
      draggable: nodo && nodo.nivel !== 'departamento',
      onDragStart: (evento: DragEvent) => {
        // Some browsers start no drag without data. The drop doesn't read it: the record itself
        // comes from the controller.
        evento.dataTransfer.setData('text/plain', nodo!.nombre)
        evento.dataTransfer.effectAllowed = 'move'
        jerarquia.arrastrar(nodo)
      },
      // Comes also after a drag that was given up or ended outside the tree, where no drop would
      // clear the record.
      onDragEnd: () => jerarquia.arrastrar(undefined),
      onDragOver: (evento: DragEvent) => {
        // A browser allows a drop only where dragover is cancelled, so a row without an effect
        // refuses it.
        if (efecto) evento.preventDefault()
        setEncima(true)
      },
      onDragLeave: salir,
      onDrop: (evento: DragEvent) => {
        // Keeps the browser from doing something of its own with the dropped text.
        evento.preventDefault()
        void intentar(soltar)
      },
    },
  }
}

/** A record of the tree: drag it onto another one, or do the same by its menu. */
export const FilaTaxonomia = observer(({ fila, jerarquia }: PropsFila) => {
  const { nodo, clave, nivel, hijos, abierta } = fila
  const { clases, efecto, manejo } = useArrastre({ fila, jerarquia })
  // The row without a record borrows the colour of a department, since it stands at the top beside
  // them.
  const deNivel = nodo?.nivel ?? 'departamento'
  const textos = TEXTOS[deNivel]
  const color = useColorNivel()(deNivel)
  const nombre = nodo?.nombre ?? TODOS_LOS_DEPARTAMENTOS
  // The casts are there because React's style type doesn't know custom properties.
  const estilo = { ['--nivel' as string]: nivel, ['--color' as string]: color }
  return (
    <Marco
      className={[nodo?.oculto && 'oculta', clave === jerarquia.departamento && 'a-mano', ...clases]
        .filter(Boolean)
        .join(' ')}
      style={estilo}
      {...manejo}
    >
      <BotonIcono
        className="abrir"
        icono={abierta ? 'expand_more' : 'chevron_right'}
        etiqueta={abierta ? 'Contraer' : 'Expandir'}
        tamano={20}
        deshabilitado={hijos === 0}
        alPresionar={() => jerarquia.abrir(clave, !abierta)}
      />
      <span className="icono-nivel" title={nodo && ARRASTRE[nodo.nivel]}>
        <Icono nombre={!nodo || esGlobales(nodo) ? 'public' : textos.icono} tamano={18} />
      </span>
      <span className="textos">
        <span className={nodo?.nivel === 'etiqueta' ? 'nombre' : 'nombre lugar'}>{nombre}</span>
        {efecto ? (
          <small>Suelta aquí → {AL_SOLTAR[efecto](nombre)}</small>
        ) : (
          <small>
            {[
              nodo ? textos.etiqueta : 'Grupos globales',
              jerarquia.contenidoDe(fila),
              // Whoever puts another one between two must know what they have.
              nodo && nodo.orden !== 0 && !esGlobales(nodo) && `Orden ${nodo.orden}`,
              nodo?.oculto && participio(nodo.nivel, 'Ocult'),
              nodo?.nivel === 'grupo' && nodo.permiteMultiples && !esGlobales(nodo) && 'Varias',
            ]
              .filter(Boolean)
              .join(' · ')}
          </small>
        )}
      </span>
      <span className="acciones">
        {nodo?.nivel !== 'etiqueta' && !nodo?.oculto && (
          <BotonIcono
            icono="add"
            etiqueta={`Agregar en ${nombre}`}
            tamano={20}
            alPresionar={() => agregarEn(jerarquia, nodo)}
          />
        )}
        {nodo && (
          <MenuMasOpciones etiqueta={`Opciones de ${nodo.nombre}`} opciones={opcionesDe(nodo, jerarquia)} />
        )}
      </span>
    </Marco>
  )
})
