import Chip from '@mui/material/Chip'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type RefObject, useRef, useState } from 'react'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { marca } from '#nav/keyboard/marcas'
import { buscar } from '#registry'
import { BotonIcono } from '#ui/campos/BotonIcono'
import { CampoBuscador } from '#ui/campos/CampoBuscador'
import { Casilla } from '#ui/campos/Casilla'
import type { ManejoLista } from '#ui/listas/ManejoLista'
import { obtenerCarritoLocal } from '../CarritoLocal'
import { abrirCarrito } from '../cart/abrirCarrito'
import { abrirFormularioArticulo } from '../puertas'
import { obtenerBusquedasRecientes } from '../search/BusquedasRecientes'
import { RafagaTeclas } from '../search/RafagaTeclas'
import { Elecciones, Tira } from './BarraFiltros'
import { BotonCarrito } from './BotonCarrito'
import type { ControladorListaArticulos } from './ControladorListaArticulos'

const Fila = styled('div')({
  display: 'flex',
  alignItems: 'center',
  gap: 8,
  '& > .campo': { flex: '1 1 0', minWidth: 0 },
  '& > .descripcion': { flexShrink: 0, fontSize: 13 },
  '& > .eleccion': { width: 172, flexShrink: 0 },
})

interface PropsBarra {
  lista: ControladorListaArticulos
  resultados: RefObject<ManejoLista | null>
  angosta: boolean
  ancha: boolean
  /** In the shell, which has no button of its own to add a product. */
  conAlta: boolean
  alEnviar: (texto: string) => unknown
}

/** Where everything is typed and scanned; below it, how to go on. */
export const BarraBusqueda = observer(
  ({ lista, resultados, angosta, ancha, conAlta, alEnviar }: PropsBarra) => {
    const campo = useRef<HTMLInputElement>(null)
    const [rafaga] = useState(() => new RafagaTeclas())
    const { vistaCompacta } = buscar('PreferenciasApp')
    const { unidades } = obtenerCarritoLocal()
    const enviar = (texto: string) => {
      void alEnviar(rafaga.leer(texto))
      // The next search takes the place of this one.
      requestAnimationFrame(() => campo.current?.select())
    }
    return (
      <>
        <Fila>
          <search
            className="campo"
            onKeyDownCapture={tecla => rafaga.tecla(tecla, lista.textoEscrito)}
            // Whoever comes back wants something else.
            onFocus={({ target }) => target === campo.current && campo.current.select()}
          >
            <CampoBuscador
              valor={lista.textoEscrito}
              alCambiar={lista.escribir}
              alEnviar={enviar}
              pista={
                lista.incluirDescripcion
                  ? 'Buscar por título, SKU, SKU proveedor o descripción'
                  : 'Buscar por título, SKU interno o SKU proveedor'
              }
              lista={resultados}
              refCampo={campo}
              autoFocus={!angosta}
              ocupado={lista.preparando}
            />
          </search>
          {!angosta && (
            <div className="descripcion">
              <Casilla
                etiqueta="Incluir descripción"
                valor={lista.incluirDescripcion}
                alCambiar={lista.fijarIncluirDescripcion}
              />
            </div>
          )}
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
              alPresionar={() => void abrirFormularioArticulo()}
            />
          )}
          {unidades > 0 && (
            <BotonCarrito
              piezas={unidades}
              senal={unidades}
              tamano={40}
              alPresionar={() => void abrirCarrito()}
            />
          )}
        </Fila>
        <Fila>
          <div className="campo">
            <Continuar lista={lista} />
          </div>
          {ancha && <Elecciones lista={lista} />}
        </Fila>
      </>
    )
  },
)

/** While one types: how to go on. Then: what is in force. Before: what was searched for last. */
const Continuar = observer(({ lista }: { lista: ControladorListaArticulos }) => {
  const { sugerencias } = lista.sugerencias
  const recientes = obtenerBusquedasRecientes().textos
  if (sugerencias.length > 0) {
    return <FichasTexto titulo="Sigue con" textos={sugerencias} alElegir={lista.buscarTexto} />
  }
  if (lista.filtrosActivos.length > 0) {
    return (
      <Tira aria-label="Filtros activos">
        {lista.filtrosActivos.map(({ etiqueta, quitar }) => (
          <Chip
            key={etiqueta}
            {...marca('boton', `Quitar ${etiqueta}`)}
            color="primary"
            label={etiqueta}
            onClick={quitar}
            onDelete={quitar}
            aria-label={`Quitar ${etiqueta}`}
          />
        ))}
      </Tira>
    )
  }
  // Its room is kept, or the list would jump with the first letters.
  if (recientes.length === 0 || lista.textoEscrito.trim()) return recientes.length > 0 ? <Tira /> : null
  return <FichasTexto titulo="Búsquedas recientes" textos={recientes} alElegir={lista.buscarTexto} />
})

interface PropsFichas {
  titulo: string
  textos: readonly string[]
  alElegir: (texto: string) => void
}

const FichasTexto = ({ titulo, textos, alElegir }: PropsFichas) => (
  <Tira aria-label={titulo}>
    <span>{titulo}</span>
    {textos.map(texto => (
      <Chip
        key={texto}
        {...marca('boton', texto)}
        clickable
        variant="outlined"
        label={texto}
        // The search box keeps the cursor.
        onMouseDown={evento => evento.preventDefault()}
        onClick={() => alElegir(texto)}
      />
    ))}
  </Tira>
)
