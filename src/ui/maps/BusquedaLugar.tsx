import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { KeyboardEvent } from 'react'
import { marca } from '#nav/keyboard/marcas'
import { Boton } from '../fields/Boton'
import { CampoTexto } from '../fields/CampoTexto'
import { porTema } from '../porTema'
import { Icono } from '../text/Icono'
import { traerAVista } from '../traerAVista'
import type { SelectorLugar } from './SelectorLugar'

const Marco = styled('div')(
  porTema(({ palette }) => ({
    display: 'grid',
    gap: 6,
    '& > .fila': { display: 'flex', gap: 8, alignItems: 'start' },
    '& > .fila > div': { flex: 1 },
    '& > .fila > button': { flexShrink: 0, minHeight: 44 },
    '& > p': { margin: 0, fontSize: 13, color: palette.error.main },
    '& > ul': {
      margin: 0,
      padding: 0,
      listStyle: 'none',
      maxHeight: 180,
      overflowY: 'auto',
      border: `1px solid ${palette.marca.contorno}`,
      borderRadius: 10,
    },
    '& li > button': {
      display: 'flex',
      alignItems: 'center',
      gap: 8,
      width: '100%',
      minHeight: 44,
      padding: '6px 12px',
      fontSize: 13,
      textAlign: 'left',
      '&:hover': { backgroundColor: palette.action.hover },
      '&:focus-visible': { outline: `2px solid ${palette.marca.acento}`, outlineOffset: -2 },
    },
  })),
)

interface PropsBusqueda {
  selector: SelectorLugar
  deshabilitado?: boolean
}

/** Finds a place by its name or its coordinates. */
export const BusquedaLugar = observer(({ selector, deshabilitado }: PropsBusqueda) => {
  const alTeclear = (evento: KeyboardEvent) => {
    if (evento.key !== 'Enter' || !selector.texto.trim()) return
    // The form would go on to its next field.
    evento.preventDefault()
    evento.stopPropagation()
    void selector.buscar()
  }
  return (
    <Marco data-enter-propio>
      <div className="fila">
        <CampoTexto
          valor={selector.texto}
          alCambiar={selector.escribir}
          alTeclear={alTeclear}
          nombre="Buscar lugar"
          pista={selector.pista}
          icono="search"
          sinCorreccion
          deNuevo
          deshabilitado={deshabilitado}
          ayuda={selector.sinRed ? 'Offline: GPS o toca el mapa para coordenadas' : undefined}
        />
        <Boton
          variante="tonal"
          etiqueta="Buscar"
          ocupado={selector.buscando}
          deshabilitado={deshabilitado || !selector.texto.trim()}
          alPresionar={() => selector.buscar()}
        />
      </div>
      {selector.mensaje && <p role="alert">{selector.mensaje}</p>}
      {selector.resultados.length > 0 && (
        <ul ref={traerAVista} aria-label="Lugares encontrados">
          {selector.resultados.map((lugar, indice) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two places may have the same name
            <li key={indice}>
              <button
                type="button"
                onClick={() => selector.elegirResultado(lugar)}
                {...marca('boton', lugar.etiqueta)}
              >
                <Icono nombre="place_outlined" tamano={20} />
                {lugar.etiqueta}
              </button>
            </li>
          ))}
        </ul>
      )}
    </Marco>
  )
})
