/*
 * Lets the user add, remove and reorder the shortcuts of the bottom bar in a dialog. It keeps no
 * draft: each action goes at once to the same AtajosFijados that the bar draws from, which stores
 * the list, and both observers follow. The upper list holds what is pinned and in sight, the lower
 * one what may still be added, so a shortcut passes from one to the other as it is pinned or
 * removed.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { marca } from '#nav/keyboard/marcas'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { Icono } from '#ui/text/Icono'
import { useReordenar } from '#ui/useReordenar'
import { obtenerAtajosFijados } from './AtajosFijados'
import { type AtajoBarra, MAXIMO_ATAJOS } from './catalogoAtajos'

/**
 * The row in hand takes no pointer events, so that the pointer reaches the row below it, and its
 * z-index keeps it above its neighbours. The `data-en-mano` and `data-destino` marks aren't set in
 * the markup below, so these selectors have to agree with whatever sets them during a drag.
 */
const Cuerpo = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 10,
  fontSize: 14,
  '& p': { margin: 0, color: palette.text.secondary },
  '& h3': { display: 'flex', justifyContent: 'space-between', margin: '6px 0 0', fontSize: 14 },
  '& h3 small': { fontSize: 13, fontWeight: 400, color: palette.text.secondary },
  '& ol': { display: 'grid', gap: 6, margin: 0, padding: 0, listStyle: 'none' },
  '& li': {
    display: 'flex',
    alignItems: 'center',
    gap: 4,
    paddingLeft: 8,
    border: `1px solid ${palette.marca.contorno}`,
    borderRadius: 12,
    background: palette.background.paper,
  },
  '& li[data-en-mano]': {
    position: 'relative',
    zIndex: 2,
    pointerEvents: 'none',
    boxShadow: '0 8px 20px #0004',
  },
  '& li[data-destino]': { borderColor: palette.marca.acento, boxShadow: `0 0 0 1px ${palette.marca.acento}` },
  '& .fila': {
    display: 'flex',
    alignItems: 'center',
    gap: 10,
    flex: 1,
    minHeight: 44,
    padding: '0 6px',
    borderRadius: 10,
    fontWeight: 600,
    textAlign: 'start',
    cursor: 'grab',
  },
  '& .opciones': { display: 'grid', gap: 8, gridTemplateColumns: 'repeat(auto-fill, minmax(170px, 1fr))' },
  '& .opcion': {
    display: 'flex',
    alignItems: 'center',
    gap: 10,
    minHeight: 46,
    padding: '4px 12px',
    border: `1px solid ${palette.marca.contorno}`,
    borderRadius: 12,
    background: palette.marca.campo,
    fontWeight: 600,
    textAlign: 'start',
  },
  '& .opcion:disabled': { opacity: 0.45 },
  '& .opcion .icono:last-child': { marginLeft: 'auto' },
  '& button:focus-visible': { outline: `2px solid ${palette.marca.acento}`, outlineOffset: -2 },
  '& .icono': { color: palette.primary.main },
}))

/** Chooses and orders what the bottom bar keeps at hand. */
export const EditorAtajos = observer(({ cerrar }: { cerrar: () => void }) => {
  const fijados = obtenerAtajosFijados()
  // All three leave out pinned shortcuts that the user's role or modules hide now; those stay
  // stored and can't be removed from here.
  const { visibles, disponibles, lleno } = fijados
  // `mover` is bound by its class and can be passed bare. It takes places among the visible rows,
  // the same that `data-lugar` carries, and finds the stored places itself; numbering the rows in
  // any other way would move the wrong shortcut.
  const reordenar = useReordenar<HTMLOListElement>(fijados.mover)
  const fijar = ({ clave, titulo }: AtajoBarra) => {
    // False means full or already pinned; nothing has changed then, so no notice may claim that it
    // has.
    if (!fijados.fijar(clave)) return
    mostrarAviso(
      'Fijado en la barra',
      `«${titulo}» agregado. Mantén presionado o haz clic derecho sobre él para quitarlo.`,
    )
  }
  // As every change is already stored, "Listo" only closes and has nothing to confirm or undo. The
  // subtitle counts what is in sight: with five stored and two visible it reads "2 / 5", and the
  // buttons below stay enabled, since a hidden one will make room. Rows are keyed by the shortcut
  // and not by the place, so each keeps its element when the order changes.
  return (
    <MarcoDialogo
      titulo="Accesos rápidos"
      subtitulo={`${visibles.length} / ${MAXIMO_ATAJOS}`}
      icono="dashboard_customize_outlined"
      cerrar={cerrar}
      cancelar="Listo"
      ancho={470}
    >
      <Cuerpo>
        <p>
          Fija tus módulos más usados en la barra inferior. Para quitar uno después, mantén presionado o haz
          clic derecho sobre él.
        </p>
        {visibles.length > 0 && (
          <>
            <h3>
              En tu barra <small>Arrastra para ordenar</small>
            </h3>
            <ol {...reordenar}>
              {visibles.map(({ clave, titulo, icono }, lugar) => (
                <li key={clave} data-lugar={lugar}>
                  <button type="button" className="fila" {...marca('boton', titulo, icono)}>
                    <Icono nombre="drag_indicator_rounded" tamano={18} />
                    <Icono nombre={icono} tamano={18} />
                    {titulo}
                  </button>
                  <span data-quieto>
                    <BotonIcono
                      icono="close_rounded"
                      etiqueta={`Quitar ${titulo}`}
                      tamano={18}
                      alPresionar={() => fijados.quitar(clave)}
                    />
                  </span>
                </li>
              ))}
            </ol>
          </>
        )}
        <h3>{lleno ? 'Límite alcanzado (quita alguno para agregar otro)' : 'Disponibles para agregar'}</h3>
        {disponibles.length === 0 && <p>Ya agregaste todos los módulos disponibles.</p>}
        <div className="opciones">
          {disponibles.map(atajo => (
            <button
              key={atajo.clave}
              type="button"
              className="opcion"
              disabled={lleno}
              {...marca('boton', atajo.titulo, atajo.icono)}
              onClick={() => fijar(atajo)}
            >
              <Icono nombre={atajo.icono} tamano={18} />
              {atajo.titulo}
              <Icono nombre="add" tamano={18} />
            </button>
          ))}
        </div>
      </Cuerpo>
    </MarcoDialogo>
  )
})
