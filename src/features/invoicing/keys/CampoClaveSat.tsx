import { observer } from 'mobx-react-lite'
import { createElement, useEffect } from 'react'
import type { ClaveSat } from '#business/sat/CatalogosSat'
import { buscar } from '#registry'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto, type PropsCampoTexto } from '#ui/fields/CampoTexto'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import type { CatalogoSat } from './ClavesSat'

const DialogoClaveSat = vistaPerezosa(async () => (await import('./DialogoClaveSat')).DialogoClaveSat)

interface PropsClave extends Pick<PropsCampoTexto, 'valor' | 'etiqueta' | 'error' | 'requerido'> {
  catalogo: CatalogoSat
  alCambiar: (clave: string) => void
  deshabilitado?: boolean
  autoFocus?: boolean
  /** What the goods are called: the search begins with it. */
  titulo?: string
}

const esClave = { prodServ: /^\d{8}$/, unidad: /^[A-Z0-9]{2,3}$/ }

/** A key of the tax authority: typed, or found by words. It says what the key stands for. */
export const CampoClaveSat = observer(
  ({ catalogo, valor, alCambiar, titulo = '', error, ...campo }: PropsClave) => {
    const claves = buscar('ClavesSat')
    const clave = valor.trim().toUpperCase()
    const completa = esClave[catalogo].test(clave)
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
    const noExiste = completa && claves.noExiste(catalogo, clave)
    return (
      <CampoTexto
        etiqueta={catalogo === 'prodServ' ? 'Clave SAT del producto' : 'Clave SAT de la unidad'}
        pista={catalogo === 'prodServ' ? '8 dígitos, o búscala' : 'H87, o búscala'}
        {...campo}
        valor={valor}
        alCambiar={alCambiar}
        mayusculas="todas"
        sinCorreccion
        maximo={catalogo === 'prodServ' ? 8 : 3}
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
