import { styled, useTheme } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { intentar } from '#ui/dialogs/intentar'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { porTema } from '#ui/porTema'
import { velo } from '#ui/temas'
import { Icono } from '#ui/text/Icono'
import { esGlobales } from '../ArbolTaxonomia'
import { ponerEn } from '../accionesTaxonomia'
import { TODOS_LOS_DEPARTAMENTOS } from '../destinos'
import { TEXTOS } from '../textosTaxonomia'
import type { ControladorJerarquiaEtiquetas, FilaArbol } from './ControladorJerarquiaEtiquetas'
import { agregarEn, opcionesDe } from './opcionesFila'

const Marco = styled('div')(
  porTema(({ palette }) => ({
    display: 'flex',
    alignItems: 'center',
    gap: 6,
    height: '100%',
    padding: '0 4px 0 0',
    marginLeft: 'calc(var(--nivel) * 22px)',
    borderRadius: 8,
    borderLeft: '3px solid var(--color)',
    backgroundColor: palette.background.paper,
    fontSize: 14,
    '& .abrir': { padding: 4, '@media (pointer: coarse)': { minWidth: 40 } },
    '& .abrir:disabled': { visibility: 'hidden' },
    '& .icono-nivel': { color: 'var(--color)' },
    '& .nombre': { overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' },
    '& .nombre.lugar': { fontWeight: 600 },
    '& small': { flexShrink: 0, fontSize: 13, color: palette.text.secondary },
    '& .acciones': { display: 'flex', marginLeft: 'auto', flexShrink: 0 },
    '& .acciones button': { padding: 6 },
    '&.oculta': { opacity: 0.62 },
    '&[draggable=true]': { cursor: 'grab' },
    '&.arrastrada': { opacity: 0.35 },
    '&.recibe': { outline: '1.5px dashed var(--color)', outlineOffset: -2 },
    '&.recibe.encima': { backgroundColor: velo(palette.marca.acento, 0.22), outlineStyle: 'solid' },
  })),
)

interface PropsFila {
  fila: FilaArbol
  jerarquia: ControladorJerarquiaEtiquetas
}

const cuenta = (n: number) => (n ? ` · ${n}` : '')

/** A record of the tree: drag it onto another one, or do the same by its menu. */
export const FilaTaxonomia = observer(({ fila, jerarquia }: PropsFila) => {
  const { nodo, clave, nivel, hijos, abierta } = fila
  const [encima, setEncima] = useState(false)
  const noche = useTheme().palette.mode === 'dark'
  const textos = TEXTOS[nodo?.nivel ?? 'departamento']
  const recibe = jerarquia.efectoSobre(fila) !== undefined
  const clases = [
    nodo?.oculto && 'oculta',
    nodo && jerarquia.arrastrado === nodo && 'arrastrada',
    recibe && 'recibe',
    encima && 'encima',
  ]
  const estilo = { ['--nivel' as string]: nivel, ['--color' as string]: textos.color[noche ? 1 : 0] }
  const soltar = () => {
    const { arrastrado } = jerarquia
    setEncima(false)
    jerarquia.arrastrar(undefined)
    if (arrastrado) void intentar(ponerEn, arrastrado, nodo)
  }
  return (
    <Marco
      className={clases.filter(Boolean).join(' ')}
      style={estilo}
      draggable={nodo && nodo.nivel !== 'departamento'}
      onDragStart={evento => {
        evento.dataTransfer.setData('text/plain', nodo!.nombre)
        evento.dataTransfer.effectAllowed = 'move'
        jerarquia.arrastrar(nodo)
      }}
      onDragEnd={() => jerarquia.arrastrar(undefined)}
      onDragOver={evento => {
        if (!recibe) return
        evento.preventDefault()
        setEncima(true)
      }}
      onDragEnter={() => hijos > 0 && jerarquia.arrastrado && jerarquia.abrir(clave)}
      onDragLeave={() => setEncima(false)}
      onDrop={evento => {
        evento.preventDefault()
        soltar()
      }}
    >
      <BotonIcono
        className="abrir"
        icono={abierta ? 'expand_more' : 'chevron_right'}
        etiqueta={abierta ? 'Contraer' : 'Expandir'}
        tamano={20}
        deshabilitado={hijos === 0}
        alPresionar={() => jerarquia.abrir(clave, !abierta)}
      />
      <Icono
        nombre={!nodo || esGlobales(nodo) ? 'public' : textos.icono}
        tamano={18}
        className="icono-nivel"
      />
      <span className={nodo?.nivel === 'etiqueta' ? 'nombre' : 'nombre lugar'}>
        {nodo?.nombre ?? TODOS_LOS_DEPARTAMENTOS}
      </span>
      <small>
        {nodo ? textos.etiqueta : 'Grupos globales'}
        {cuenta(hijos)}
        {nodo?.oculto && ' · Oculto'}
      </small>
      <span className="acciones">
        {nodo?.nivel !== 'etiqueta' && !nodo?.oculto && (
          <BotonIcono
            icono="add"
            etiqueta={`Agregar en ${nodo?.nombre ?? TODOS_LOS_DEPARTAMENTOS}`}
            tamano={20}
            alPresionar={() => agregarEn(jerarquia, nodo)}
          />
        )}
        {nodo && <MenuMasOpciones etiqueta={`Opciones de ${nodo.nombre}`} opciones={opcionesDe(nodo)} />}
      </span>
    </Marco>
  )
})
