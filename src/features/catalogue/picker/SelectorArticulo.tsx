import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useRef, useState } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { imagenesArticulo } from '#business/article/imagenesArticulo'
import { buscar } from '#registry'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { CampoBuscador } from '#ui/fields/CampoBuscador'
import { MiniaturaArticulo } from '#ui/images/MiniaturaArticulo'
import { ListaVirtual } from '#ui/lists/ListaVirtual'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { porTema } from '#ui/porTema'
import { formatearCantidad } from '#ui/text/formato'
import { obtenerIndiceBusqueda } from '../search/IndiceBusqueda'
import { TextoResaltado } from '../search/TextoResaltado'

const MAXIMO = 40

const Fila = styled('div')(
  porTema(({ palette }) => ({
    display: 'flex',
    alignItems: 'center',
    gap: 12,
    height: '100%',
    padding: '0 20px',
    borderBottom: `1px solid ${palette.divider}`,
    '& .ficha': { flex: '1 1 0', minWidth: 0 },
    '& .ficha > *': { overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' },
    '& .nombre': { fontSize: 14.5, fontWeight: 600 },
    '& mark': { backgroundColor: 'transparent', color: palette.primary.main, fontWeight: 800 },
    '& .datos, & .stock': { fontSize: 12.5, color: palette.text.secondary },
    '& .stock': { fontVariantNumeric: 'tabular-nums' },
  })),
)
const Busqueda = styled('div')({ padding: '0 20px 10px' })
const Nada = styled('p')(({ theme }) => ({
  margin: 0,
  padding: 32,
  textAlign: 'center',
  color: theme.palette.text.secondary,
}))

/** Services have no stock to adjust, count or give back. */
const hallar = (consulta: string): readonly Articulo[] =>
  obtenerIndiceBusqueda()
    .buscar(buscar('ListaArticulos').todos, consulta)
    .articulos.filter(articulo => !articulo.esServicio)
    .slice(0, MAXIMO)

interface PropsSelector {
  titulo: string
  busqueda: string
  cerrar: (articulo?: Articulo) => void
}

/** Picks one product: type or scan, Enter takes the one that is marked. */
export const SelectorArticulo = observer(({ titulo, busqueda, cerrar }: PropsSelector) => {
  const [consulta, setConsulta] = useState(busqueda)
  const lista = useRef<ManejoLista>(null)
  const resultados = hallar(consulta)
  return (
    <MarcoDialogo
      titulo={titulo}
      icono="manage_search"
      ancho={560}
      sinMargen
      cancelar="Cancelar"
      cerrar={() => cerrar()}
    >
      <Busqueda>
        <CampoBuscador
          valor={consulta}
          alCambiar={setConsulta}
          pista="Nombre, SKU o código"
          lista={lista}
          autoFocus
        />
      </Busqueda>
      <ListaVirtual
        ref={lista}
        etiqueta={titulo}
        guiada
        elementos={resultados}
        clave={articulo => articulo.idUuid}
        nombre={articulo => articulo.nombre}
        alto={60}
        separacion={0}
        altoMaximo="min(420px, 55dvh)"
        reiniciarCon={consulta}
        alAbrir={cerrar}
        dibujar={articulo => (
          <Fila>
            <MiniaturaArticulo url={imagenesArticulo(articulo)[0]} lado={40} />
            <div className="ficha">
              <div className="nombre">
                <TextoResaltado texto={articulo.nombre} busqueda={consulta} />
              </div>
              <div className="datos">
                {[articulo.sku, articulo.nombreDepartamento].filter(dato => dato?.trim()).join(' · ')}
              </div>
            </div>
            <span className="stock">Stock {formatearCantidad(articulo.stock)}</span>
          </Fila>
        )}
        vacio={
          <Nada>{consulta.trim() ? `Ningún artículo con "${consulta.trim()}".` : 'Sin resultados'}</Nada>
        }
      />
    </MarcoDialogo>
  )
})
