import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type KeyboardEvent, type RefObject, useRef } from 'react'
import { flushSync } from 'react-dom'
import { PistasVehiculo } from '#features/autoparts/puertas'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { marca } from '#nav/keyboard/marcas'
import { buscar } from '#registry'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoBuscador } from '#ui/fields/CampoBuscador'
import { Tira } from '#ui/lists/BarraFiltros'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { ANCHO_PAGINA } from '#ui/pantalla'
import { obtenerCarritoLocal } from '../CarritoLocal'
import { abrirCarrito } from '../cart/abrirCarrito'
import { obtenerBusquedasRecientes } from '../search/BusquedasRecientes'
import { BotonCarrito } from './BotonCarrito'
import type { ControladorListaArticulos } from './ControladorListaArticulos'

const POR_LA_LISTA = /^(Arrow|Page)(Up|Down)$/

interface PropsCampo {
  lista: ControladorListaArticulos
  resultados: RefObject<ManejoLista | null>
  angosta: boolean
  alEnviar: (texto: string) => unknown
}

/** Where everything is typed and scanned. */
export const CampoListaArticulos = observer(({ lista, resultados, angosta, alEnviar }: PropsCampo) => {
  const campo = useRef<HTMLInputElement>(null)
  const enviar = (texto: string) => {
    void alEnviar(teclado.rafaga.sinSobras(texto))
    // The next search takes the place of this one.
    requestAnimationFrame(() => campo.current?.select())
  }
  const teclas = useRef({
    tecla(evento: KeyboardEvent) {
      // What was typed a moment ago is searched first: it would start the list anew under the row that is meant.
      if (POR_LA_LISTA.test(evento.key)) {
        flushSync(lista.buscarYa)
        flushSync(() => {})
      }
      return resultados.current?.tecla(evento) ?? false
    },
  })
  return (
    <search>
      <CampoBuscador
        valor={lista.textoEscrito}
        alCambiar={lista.escribir}
        alEnviar={enviar}
        pista={
          lista.paraVehiculo.activa
            ? 'Pieza, #parte, VIN o placa'
            : lista.incluirDescripcion
              ? 'Buscar por título, SKU, SKU proveedor o descripción'
              : 'Buscar por título, SKU interno o SKU proveedor'
        }
        lista={teclas}
        alEscanear={alEnviar}
        refCampo={campo}
        autoFocus={!angosta}
        ocupado={lista.preparando}
        compacto
      />
    </search>
  )
})

interface PropsBotones {
  lista: ControladorListaArticulos
  angosta: boolean
  /** In the shell, which has no button of its own to add a product. */
  conAlta: boolean
}

export const BotonesBusqueda = observer(({ lista, angosta, conAlta }: PropsBotones) => {
  const { vistaCompacta } = buscar('PreferenciasApp')
  const { unidades } = obtenerCarritoLocal()
  return (
    <>
      {angosta && (
        <BotonIcono
          icono={vistaCompacta ? 'view_agenda_outlined' : 'view_module_outlined'}
          etiqueta={vistaCompacta ? 'Vista detallada' : 'Vista compacta'}
          alPresionar={lista.alternarVistaCompacta}
        />
      )}
      {conAlta && puedeEditarArticulos() && (
        <BotonIcono
          icono="add"
          etiqueta="Agregar artículo (F4)"
          estilo="relleno"
          tamano={20}
          alPresionar={lista.agregar}
        />
      )}
      {unidades > 0 && (
        <BotonCarrito
          piezas={unidades}
          senal={unidades}
          tamano={36}
          alPresionar={() => void abrirCarrito()}
        />
      )}
    </>
  )
})

const Linea = styled(Tira)(({ theme: { palette } }) => ({
  minHeight: 28,
  // Those that fit: a second line would push the list down while one types.
  [`@media (min-width: ${ANCHO_PAGINA}px)`]: { maxHeight: 30, overflow: 'hidden' },
  // One of these vehicles is the customer's: none may be out of reach.
  '&.vehiculos': { maxHeight: 'none' },
  '& button': {
    height: 26,
    padding: '0 10px',
    border: `1px solid ${palette.marca.contorno}`,
    borderRadius: 13,
    color: palette.text.primary,
    '@media (hover: hover)': { '&:hover': { borderColor: palette.marca.acento } },
    '&:focus-visible': { outline: `2px solid ${palette.marca.acento}` },
  },
}))

/** While one types: how to go on. Before: what was searched for last. */
export const Continuar = observer(({ lista }: { lista: ControladorListaArticulos }) => {
  const { sugerencias } = lista
  const recientes = obtenerBusquedasRecientes().textos
  const sigue = sugerencias.length > 0
  const { paraVehiculo } = lista
  const pistas = paraVehiculo.hayPistas && <PistasVehiculo de={paraVehiculo} para="lista" />
  const [titulo, textos] = sigue ? ['Sigue con', sugerencias] : ['Búsquedas recientes', recientes]
  if (!pistas && lista.nota)
    return (
      <Linea>
        <span role="status">{lista.nota}</span>
        {puedeEditarArticulos() && (
          <button
            type="button"
            {...marca('boton', 'Crear artículo nuevo')}
            onClick={() => void lista.agregar()}
          >
            Crear artículo nuevo
          </button>
        )}
      </Linea>
    )
  if (!pistas && !sigue && recientes.length === 0) return null
  // Its room is kept, or the list would jump with the first letters.
  if (!sigue && lista.textoEscrito.trim()) return <Linea className="vehiculos">{pistas}</Linea>
  return (
    <Linea aria-label={titulo} className={pistas ? 'vehiculos' : undefined}>
      {pistas}
      <span>{titulo}</span>
      {textos.map(texto => (
        <button
          key={texto}
          type="button"
          {...marca('boton', texto)}
          // The search box keeps the cursor.
          onMouseDown={evento => evento.preventDefault()}
          onClick={() => lista.buscarTexto(texto)}
        >
          {texto}
        </button>
      ))}
    </Linea>
  )
})
