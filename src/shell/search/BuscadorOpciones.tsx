import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useId, useRef, useState } from 'react'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { hallarOpciones, hayBuscador, lugaresPosibles, traerBuscador } from './buscadorTraido'
import type { ComandoPaleta } from './comandosPaleta'
import { idOpcion, ListaSugerencias } from './ListaSugerencias'
import { Sugerencias } from './Sugerencias'
import { useTeclasSugerencias } from './useTeclasSugerencias'

interface PropsBuscador {
  /** The list opens above the field, for one at the foot of the screen. */
  abrirHaciaArriba?: boolean
  /** A short hint and a lower field. */
  compacto?: boolean
}

const Marco = styled('div')(({ theme: { palette, zIndex } }) => ({
  position: 'relative',
  width: '100%',
  minWidth: 0,
  '& .hallado': {
    position: 'absolute',
    zIndex: zIndex.appBar,
    top: 'calc(100% + 6px)',
    left: 0,
    right: 0,
    display: 'flex',
    flexDirection: 'column',
    maxHeight: 340,
    border: `1px solid ${palette.marca.contorno}`,
    borderRadius: 12,
    background: palette.marca.dialogo,
    color: palette.text.primary,
    boxShadow: '0 12px 32px #0003',
  },
  '& .hallado.arriba': { top: 'auto', bottom: 'calc(100% + 6px)', maxHeight: 220 },
}))

/** "What do you want to do?": finds any place of the program by everyday words. */
export const BuscadorOpciones = observer(({ abrirHaciaArriba, compacto }: PropsBuscador) => {
  const [sugerencias] = useState(() => new Sugerencias(hallarOpciones, lugaresPosibles))
  const [dentro, setDentro] = useState(false)
  const campo = useRef<HTMLInputElement>(null)
  const id = useId()
  const { texto, resultados, seleccion, escribir } = sugerencias
  const limpiar = () => escribir('')
  /** Whoever empties it looks for something else: a phone's keyboard stays open. */
  const empezarOtra = () => {
    limpiar()
    campo.current?.focus()
  }
  const preguntarIa = () => {
    void sugerencias.preguntar()
    campo.current?.focus()
  }
  // With two letters most words are still on their way.
  const abierta = dentro && hayBuscador() && (resultados.length > 0 || texto.trim().length > 2)

  useEffect(() => sugerencias.soltar, [sugerencias])

  const elegir = ({ accion, seQueda }: ComandoPaleta) => {
    if (seQueda) return void accion()
    limpiar()
    campo.current?.blur()
    void accion()
  }

  useTeclasSugerencias(sugerencias, {
    alElegir: elegir,
    alSalir: limpiar,
    salida: 'Limpiar',
    titulo: 'Buscar opción',
    preparar: traerBuscador,
    activo: dentro && texto !== '',
  })

  return (
    <Marco data-clave="home-buscador-opciones">
      <CampoTexto
        valor={texto}
        alCambiar={escribir}
        pista={
          compacto ? '¿Qué quieres hacer?' : '¿Qué quieres hacer? (vender, corte, clientes, servidor local…)'
        }
        icono="search"
        compacto={compacto}
        sinCorreccion
        refCampo={campo}
        lista={
          abierta ? { id, actual: resultados.length > 0 ? idOpcion(id, seleccion) : undefined } : undefined
        }
        alEntrar={() => {
          void traerBuscador()
          setDentro(true)
        }}
        alSalir={() => setDentro(false)}
        final={
          texto && (
            <>
              {/* What it finds is often more than fits: the same offer at the end of the list is out of sight. */}
              {sugerencias.sePuedePreguntar && (
                <BotonIcono
                  icono="auto_awesome"
                  etiqueta="Buscar con IA"
                  tamano={18}
                  alPresionar={preguntarIa}
                />
              )}
              <BotonIcono icono="close" etiqueta="Limpiar" tamano={18} alPresionar={empezarOtra} />
            </>
          )
        }
      />
      {abierta && (
        <div className={abrirHaciaArriba ? 'hallado arriba' : 'hallado'}>
          <ListaSugerencias id={id} sugerencias={sugerencias} alElegir={elegir} />
        </div>
      )}
    </Marco>
  )
})
