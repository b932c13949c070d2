import { observer } from 'mobx-react-lite'
import { createElement, useEffect, useState } from 'react'
import type { ClaveSat } from '#business/sat/CatalogosSat'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { buscar } from '#registry'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto, type PropsCampoTexto } from '#ui/fields/CampoTexto'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import { type CatalogoSat, claveDeTexto, esClaveSat } from './ClavesSat'

const DialogoClaveSat = vistaPerezosa(async () => (await import('./DialogoClaveSat')).DialogoClaveSat)

interface PropsClave extends Pick<PropsCampoTexto, 'valor' | 'etiqueta' | 'error' | 'requerido'> {
  catalogo: CatalogoSat
  alCambiar: (clave: string) => void
  deshabilitado?: boolean
  autoFocus?: boolean
  /** What the goods are called: the search begins with it. */
  titulo?: string
}

/** A key of the tax authority: typed, or found by the words that stand in its place. It says what the key stands for. */
export const CampoClaveSat = observer(
  ({ catalogo, valor, alCambiar, titulo = '', error, ...campo }: PropsClave) => {
    const claves = buscar('ClavesSat')
    const clave = valor.trim().toUpperCase()
    const completa = esClaveSat(catalogo, clave)
    useEffect(() => {
      if (completa) void claves.preguntar(catalogo, clave)
    }, [claves, catalogo, clave, completa])
    const elegir = async () => {
      const inicial = completa ? '' : clave || titulo
      const elegida = await abrirDialogo<ClaveSat>(
        cerrar => createElement(DialogoClaveSat, { catalogo, inicial, cerrar }),
        'clave-sat',
      )
      if (!elegida) return
      void claves.recordar(catalogo, [elegida])
      alCambiar(elegida.clave)
    }
    const [dentro, setDentro] = useState(false)
    // Before the form takes Enter for its own.
    useAtajos(
      28,
      [{ tecla: 'Enter', accion: elegir, etiqueta: 'Buscar clave SAT', alEscribir: true, enBarra: false }],
      { activo: dentro && clave !== '' && !completa },
    )
    const noExiste = completa && claves.noExiste(catalogo, clave)
    return (
      <CampoTexto
        etiqueta={catalogo === 'prodServ' ? 'Clave SAT del producto' : 'Clave SAT de la unidad'}
        pista={catalogo === 'prodServ' ? '8 dígitos, o qué es' : 'H87, o qué es'}
        {...campo}
        valor={valor}
        alCambiar={texto => alCambiar(claveDeTexto(catalogo, texto))}
        mayusculas="todas"
        sinCorreccion
        // Another key takes the place of a whole one; words are gone on with.
        deNuevo={completa}
        maximo={60}
        alEntrar={() => setDentro(true)}
        alSalir={() => setDentro(false)}
        error={error ?? (noExiste ? 'Esta clave no está vigente' : undefined)}
        ayuda={completa ? claves.nombreDe(catalogo, clave) : undefined}
        final={
          !campo.deshabilitado && (
            <BotonIcono icono="search" etiqueta="Buscar clave SAT" tamano={20} alPresionar={elegir} />
          )
        }
      />
    )
  },
)
