/*
 * Lets the user type a key, pick one from a list under the field or open a search dialog, and
 * reports the result through alCambiar. What is typed is first reduced to a key where it holds
 * one; a whole key has its name asked for, while other words go to a BusquedaClave whose findings
 * fill the list. Keys chosen in the list or in the dialog both end in tomar, which stores them on
 * the device. The parent owns the value; only the search and the focus are kept here.
 */
import CircularProgress from '@mui/material/CircularProgress'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { createElement, type Ref, useEffect, useRef, useState } from 'react'
import type { ClaveSat } from '#business/sat/CatalogosSat'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { buscar } from '#registry'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto, type PropsCampoTexto } from '#ui/fields/CampoTexto'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { enRenglones } from '#ui/text/recorte'
import { traerAVista } from '#ui/traerAVista'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import { BusquedaClave } from './BusquedaClave'
import { type CatalogoSat, claveDeTexto, esClaveSat } from './ClavesSat'
import { ListaClaves } from './ListaClaves'

const DialogoClaveSat = vistaPerezosa(async () => (await import('./DialogoClaveSat')).DialogoClaveSat)

interface PropsClave extends Pick<PropsCampoTexto, 'valor' | 'etiqueta' | 'error' | 'requerido'> {
  catalogo: CatalogoSat
  alCambiar: (clave: string) => void
  deshabilitado?: boolean
  autoFocus?: boolean
  /** What the goods are called: the search begins with it. */
  titulo?: string
}

/**
 * Two lines of 18 px make 36 px, which fits the fixed rows of 46 px that ListaClaves sets.
 */
const Hoja = styled('div')(({ theme: { palette } }) => ({
  marginTop: 4,
  borderRadius: 10,
  overflow: 'hidden',
  border: `1px solid ${palette.marca.contorno}`,
  background: palette.background.paper,
  '& .clave': {
    display: 'flex',
    alignItems: 'center',
    height: '100%',
    padding: '0 10px',
    borderBottom: `1px solid ${palette.divider}`,
    fontSize: 13.5,
  },
  '& .clave > span': { ...enRenglones(2), lineHeight: '18px' },
}))

interface PropsHalladas {
  claves: readonly ClaveSat[]
  alElegir: (clave: ClaveSat) => void
  ref: Ref<ManejoLista>
}

/** Under the field while somebody types: its keys move through them, and Enter takes one. */
const Halladas = ({ claves, alElegir, ref }: PropsHalladas) => (
  // The cursor stays in the field, whatever is pressed here.
  <Hoja ref={traerAVista} onMouseDown={evento => evento.preventDefault()}>
    <ListaClaves
      ref={ref}
      claves={claves}
      alElegir={alElegir}
      altoMaximo={200}
      dibujar={({ clave, descripcion }) => (
        <div className="clave">
          <span>
            <b>{clave}</b> {descripcion}
          </span>
        </div>
      )}
    />
  </Hoja>
)

/** A key of the tax authority: typed, or found by the words that stand in its place. It says what the key stands for. */
export const CampoClaveSat = observer(
  ({ catalogo, valor, alCambiar, titulo = '', error, ...campo }: PropsClave) => {
    const claves = buscar('ClavesSat')
    // Compared and looked up in this form, so " h87" counts as H87; the parent's value itself
    // isn't changed by it.
    const clave = valor.trim().toUpperCase()
    const completa = esClaveSat(catalogo, clave)
    // Half a key has no name to ask for. The answer isn't awaited: it arrives through nombreDe,
    // which the observer reads below.
    useEffect(() => {
      if (completa) void claves.preguntar(catalogo, clave)
    }, [claves, catalogo, clave, completa])
    const [busqueda] = useState(() => new BusquedaClave(catalogo))
    // Returned as the cleanup, it stops a pending timer when the field goes away. It can be passed
    // without its object because BusquedaClave binds its actions.
    useEffect(() => busqueda.terminar, [busqueda])
    const tomar = (elegida: ClaveSat) => {
      // Clears the searched text first, so that an answer still under way can't open the list
      // again after the choice.
      busqueda.terminar()
      void claves.recordar(catalogo, [elegida])
      alCambiar(elegida.clave)
    }
    const elegir = async () => {
      // A whole key is no use as search words, so the dialog starts empty. "LIBRO" starts it with
      // "LIBRO", and an empty field with the name of the goods.
      const inicial = completa ? '' : clave || titulo
      const elegida = await abrirDialogo<ClaveSat>(
        cerrar => createElement(DialogoClaveSat, { catalogo, inicial, cerrar }),
        'clave-sat',
      )
      // Closing the dialog without a choice gives undefined, and the field keeps what it had.
      if (elegida) tomar(elegida)
    }
    const escribir = (texto: string) => {
      const escrita = claveDeTexto(catalogo, texto)
      // "43211500 - Computadoras" has become "43211500" by now, which ends the search; "LIBRO"
      // starts one. For units two or three letters or digits already count as a whole key, whether
      // it exists or not.
      if (escrita.trim() && !esClaveSat(catalogo, escrita)) busqueda.escribir(escrita)
      else busqueda.terminar()
      alCambiar(escrita)
    }
    const manejo = useRef<ManejoLista>(null)
    const [dentro, setDentro] = useState(false)
    // Leaving the field only hides the list; what was found stays in the search until it is ended
    // or replaced.
    const halladas = dentro ? busqueda.claves : []
    // Before the form takes Enter for its own.
    useAtajos(
      28,
      [{ tecla: 'Enter', accion: elegir, etiqueta: 'Buscar clave SAT', alEscribir: true, enBarra: false }],
      { activo: dentro && clave !== '' && !completa && !halladas.length },
    )
    // Empties the list but leaves the typed text alone. It is active only while there is a list to
    // close.
    useAtajos(
      28,
      [{ tecla: 'Escape', accion: busqueda.terminar, etiqueta: 'Cerrar', alEscribir: true, enBarra: false }],
      { activo: halladas.length > 0 },
    )
    // Stays false while the name is unknown, so a key that couldn't be checked, as without
    // internet, shows no error.
    const noExiste = completa && claves.noExiste(catalogo, clave)
    return (
      <div data-enter-propio={halladas.length ? '' : undefined}>
        <CampoTexto
          etiqueta={catalogo === 'prodServ' ? 'Clave SAT del producto' : 'Clave SAT de la unidad'}
          pista={catalogo === 'prodServ' ? '8 dígitos, o qué es' : 'H87, o qué es'}
          {...campo}
          valor={valor}
          alCambiar={escribir}
          alTeclear={evento => {
            // The handle exists only while the list is shown. A key that the list has used must
            // not also act on the text, such as by moving the cursor.
            if (manejo.current?.tecla(evento)) evento.preventDefault()
          }}
          mayusculas="todas"
          sinCorreccion
          // Another key takes the place of a whole one; words are gone on with.
          deNuevo={completa}
          maximo={60}
          alEntrar={() => {
            // Coming back to unfinished words searches at once, without the pause, since nobody is
            // typing yet.
            setDentro(true)
            if (clave && !completa) void busqueda.buscar(clave)
          }}
          alSalir={() => setDentro(false)}
          error={error ?? (noExiste ? 'Esta clave no está vigente' : undefined)}
          ayuda={completa ? claves.nombreDe(catalogo, clave) : undefined}
          final={
            !campo.deshabilitado && (
              <>
                {dentro && busqueda.ocupada && (
                  <CircularProgress size={18} thickness={5} aria-label="Buscando" />
                )}
                <BotonIcono icono="search" etiqueta="Buscar clave SAT" tamano={20} alPresionar={elegir} />
              </>
            )
          }
        />
        {halladas.length > 0 && <Halladas ref={manejo} claves={halladas} alElegir={tomar} />}
      </div>
    )
  },
)
