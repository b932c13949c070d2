import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useRef, useState } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Boton } from '#ui/fields/Boton'
import { CampoBuscador } from '#ui/fields/CampoBuscador'
import { ListaVirtual } from '#ui/lists/ListaVirtual'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { abrirFormularioArticulo } from '../editor/abrirFormularioArticulo'
import { precargaDeTexto } from '../editor/precargaDeTexto'
import { cargarCodigos, partirLectura } from '../search/codigoEntero'
import { leerCodigo } from '../search/leerCodigo'
import { ofrecerArticulos } from '../search/ofrecerArticulos'
import { ALTO_HALLADO, Hallado } from './Hallado'

const MAXIMO = 40

const Busqueda = styled('div')(({ theme }) => ({
  padding: '0 20px 10px',
  '& p': { margin: '8px 0 0', fontSize: 13.5, color: theme.palette.text.secondary },
}))
const Nada = styled('div')(({ theme }) => ({
  padding: 24,
  textAlign: 'center',
  color: theme.palette.text.secondary,
  overflowWrap: 'anywhere',
  '& p': { margin: '0 0 12px' },
}))

export interface OpcionesSelector {
  /** Which ones can be meant at all. */
  entra?: (articulo: Articulo) => boolean
  /** Those that have no stock, too. */
  conServicios?: boolean
  /** For what one is looked for, where the page behind says it and the dialog covers that. */
  subtitulo?: string
}

interface PropsSelector extends OpcionesSelector {
  titulo: string
  busqueda: string
  cerrar: (articulo?: Articulo) => void
}

/**
 * Picks one product: type or scan. Enter takes the one that is marked, and what was only guessed is marked by the arrows
 * alone.
 */
export const SelectorArticulo = observer(
  ({ titulo, subtitulo, busqueda, entra, conServicios = false, cerrar }: PropsSelector) => {
    const [texto, setTexto] = useState(busqueda)
    const lista = useRef<ManejoLista>(null)
    const campo = useRef<HTMLInputElement>(null)
    const lecturas = useRef(0)
    const { articulos, nota, seguro, fuera } = ofrecerArticulos(texto, {
      maximo: MAXIMO,
      entra,
      conServicios,
    })
    const buscado = partirLectura(texto).codigo
    const crear = async () => {
      const articulo = await abrirFormularioArticulo({ precarga: precargaDeTexto(texto) })
      if (articulo) cerrar(articulo)
    }
    /** A scan takes the place of what stood in the field. */
    const escanear = async (leido: string) => {
      const esta = ++lecturas.current
      setTexto(leido)
      await cargarCodigos(partirLectura(leido).codigo)
      // Meanwhile the next one was scanned, or the dialog was left.
      if (esta !== lecturas.current || !campo.current) return
      const { exacto, articulos } = leerCodigo(leido)
      const [articulo, otro] = articulos.filter(
        uno => (conServicios || !uno.esServicio) && (entra?.(uno) ?? true),
      )
      if (exacto && articulo && !otro) cerrar(articulo)
      else campo.current?.select()
    }
    useAtajos(25, [], { titulo, alEscanear: escanear })
    const agregar = buscado && puedeEditarArticulos() && (
      <Boton variante="tonal" icono="add" etiqueta={`Agregar «${buscado}»`} alPresionar={crear} />
    )
    return (
      <MarcoDialogo
        titulo={titulo}
        subtitulo={subtitulo}
        icono="manage_search"
        ancho={560}
        sinMargen
        cancelar="Cancelar"
        cerrar={() => cerrar()}
      >
        <Busqueda data-enter-propio>
          <CampoBuscador
            valor={texto}
            alCambiar={setTexto}
            // Nothing is marked: the next text takes the place of this one.
            alEnviar={() => campo.current?.select()}
            pista="Nombre, SKU o código"
            lista={lista}
            alEscanear={escanear}
            refCampo={campo}
            autoFocus
          />
          {nota && <p role="status">{nota}</p>}
        </Busqueda>
        <ListaVirtual
          ref={lista}
          etiqueta={titulo}
          guiada={seguro}
          elementos={articulos}
          clave={articulo => articulo.idUuid}
          nombre={articulo => articulo.nombre}
          alto={ALTO_HALLADO}
          separacion={0}
          altoMaximo="min(420px, 55dvh)"
          reiniciarCon={texto}
          alAbrir={cerrar}
          dibujar={articulo => <Hallado articulo={articulo} texto={texto} />}
          vacio={
            <Nada>
              <p>{fuera ?? (buscado ? `Ningún artículo con «${buscado}».` : 'Sin resultados')}</p>
              {agregar}
            </Nada>
          }
        />
        {nota && agregar && <Nada>{agregar}</Nada>}
      </MarcoDialogo>
    )
  },
)
