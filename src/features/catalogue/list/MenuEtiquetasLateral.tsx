/*
 * A side panel edits the controller's tag filter in place, with no draft and no apply step. The
 * tree receives the chosen tags and gives back a whole new map, which goes straight to the
 * controller; being an observer, the panel then redraws from it. The list's previewed product is
 * passed along too, and the legend for its icon appears only if that product has a tag that isn't
 * hidden.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoBuscador } from '#ui/fields/CampoBuscador'
import { conDedo } from '#ui/pantalla'
import { Icono } from '#ui/text/Icono'
import { ArbolFiltroEtiquetas, DepartamentoDeEtiquetas, ICONO_SUYA } from './ArbolFiltroEtiquetas'
import type { ControladorListaArticulos } from './ControladorListaArticulos'

/**
 * The tree takes the leftover height, and with minHeight 0 it can shrink below its content and
 * scroll by itself, leaving the heading and the bottom button in place.
 */
const Marco = styled('aside')({
  display: 'flex',
  flexDirection: 'column',
  gap: 8,
  minHeight: 0,
  paddingBottom: 8,
  '& .cabeza': { display: 'flex', alignItems: 'center', justifyContent: 'space-between' },
  '& h2': { margin: 0, fontSize: 15, fontWeight: 600 },
  '& > small': { display: 'flex', alignItems: 'center', gap: 5, fontSize: 13 },
  '& .arbol': { flex: '1 1 0', minHeight: 0, overflowY: 'auto' },
})

/** The tags beside the list: each tap narrows it at once. */
export const MenuEtiquetasLateral = observer(({ lista }: { lista: ControladorListaArticulos }) => {
  // This text searches among the tags only; it is separate from the controller's product search
  // and is lost when the menu unmounts.
  const [texto, setTexto] = useState('')
  return (
    <Marco aria-label="Etiquetas">
      <div className="cabeza">
        <h2>Etiquetas</h2>
        <BotonIcono
          icono="close"
          etiqueta="Cerrar menú de etiquetas"
          tamano={18}
          alPresionar={lista.alternarMenuEtiquetas}
        />
      </div>
      <small>
        Marca la casilla de un departamento, categoria o grupo para seleccionar todas sus etiquetas.
      </small>
      <CampoBuscador
        valor={texto}
        alCambiar={setTexto}
        pista="Buscar etiqueta…"
        compacto
        autoFocus={!conDedo()}
      />
      {lista.elegido?.etiquetas.some(({ oculta }) => !oculta) && (
        <small>
          <Icono nombre={ICONO_SUYA} tamano={16} /> Del producto seleccionado
        </small>
      )}
      <DepartamentoDeEtiquetas nombre={lista.nombreDepartamento} />
      <div className="arbol">
        <ArbolFiltroEtiquetas
          elegidas={lista.etiquetas}
          alCambiar={lista.fijarEtiquetas}
          departamento={lista.nombreDepartamento}
          texto={texto}
          articulo={lista.elegido}
        />
      </div>
      <Boton
        icono="label_off"
        etiqueta="Quitar etiquetas"
        deshabilitado={lista.etiquetas.size === 0}
        alPresionar={() => lista.fijarEtiquetas(new Map())}
      />
    </Marco>
  )
})
