/*
 * Draws the shortcuts that the user has pinned and can see, followed by one button that opens
 * their editor. A press goes to the shortcut's route; a request for its menu puts the shortcut and
 * the point in local state, which brings up a floating menu there. Removal goes through the shared
 * AtajosFijados, and the observer draws the row again.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { abrirRuta, navegador } from '#nav/routes/navegador'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MenuFlotante } from '#ui/dialogs/MenuMasOpciones'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import { obtenerAtajosFijados } from './AtajosFijados'
import { BotonSeccion } from './BotonSeccion'
import type { AtajoBarra } from './catalogoAtajos'

const EditorAtajos = vistaPerezosa(async () => (await import('./EditorAtajos')).EditorAtajos)

const abrirEditorAtajos = () =>
  void abrirDialogo<void>(cerrar => <EditorAtajos cerrar={cerrar} />, 'accesos-rapidos')

const COMO_QUITAR = 'Clic derecho o mantén pulsado para quitar'

/** What each user keeps at hand, after the tabs. */
export const BarraAtajos = observer(() => {
  const fijados = obtenerAtajosFijados()
  // Undefined means that no menu is open.
  const [menu, setMenu] = useState<{ atajo: AtajoBarra; left: number; top: number }>()
  const { visibles, disponibles, lleno } = fijados
  // With nothing pinned in sight and nothing to offer, even the divider goes; if only offers are
  // left, the last button stays as the way in.
  if (visibles.length + disponibles.length === 0) return null
  // Decides only the look of the last button: at five pinned, or with none left to add, it speaks
  // of managing, and opens the same editor.
  const agregar = disponibles.length > 0 && !lleno
  return (
    <div className="atajos">
      <hr />
      {visibles.map(atajo => (
        <BotonSeccion
          key={atajo.clave}
          etiqueta={atajo.titulo}
          pista={`${atajo.titulo}\n${COMO_QUITAR}`}
          icono={atajo.icono}
          actual={navegador.pagina?.nombre === atajo.ruta}
          alPresionar={() => abrirRuta(atajo.ruta)}
          alPedirMenu={(left, top) => setMenu({ atajo, left, top })}
        />
      ))}
      <BotonSeccion
        etiqueta={agregar ? 'Agregar' : 'Atajos'}
        pista={agregar ? 'Agregar acceso rápido a la barra' : 'Gestionar accesos rápidos de la barra'}
        icono={agregar ? 'add_rounded' : 'tune_rounded'}
        soloSigno={visibles.length > 1}
        alPresionar={abrirEditorAtajos}
      />
      {menu && (
        <MenuFlotante
          lugar={menu}
          cerrar={() => setMenu(undefined)}
          opciones={[
            {
              icono: 'close',
              etiqueta: `Quitar «${menu.atajo.titulo}»`,
              // Goes by key, not by place, so a list reordered meanwhile can't cost the wrong one.
              alPresionar: () => fijados.quitar(menu.atajo.clave),
            },
            { icono: 'tune', etiqueta: 'Personalizar accesos…', alPresionar: abrirEditorAtajos },
          ]}
        />
      )}
    </div>
  )
})
