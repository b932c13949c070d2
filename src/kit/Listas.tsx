/*
 * Shows a searchable list of sample articles, 50,000 unless the address asks for another number.
 * The text in the search field filters the articles by name, and the virtual list draws the result
 * as cards in rows of fixed height. The same text is passed as reiniciarCon, so the list learns
 * that it has a new search and not just new items. The search field also holds a ref to the list.
 */
import Card from '@mui/material/Card'
import { styled } from '@mui/material/styles'
import { useMemo, useRef, useState } from 'react'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoBuscador } from '#ui/fields/CampoBuscador'
import { ListaVirtual } from '#ui/lists/ListaVirtual'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { porTema } from '#ui/porTema'
import { formatearDinero } from '#ui/text/formato'
import { enUnRenglon } from '#ui/text/recorte'
import { type ArticuloMuestra, articulosMuestra } from './datos'

/**
 * The card fills the height its row gives it. The minWidth of 0 lets the text column shrink below
 * the width of its content; without it a long name would push the price and the buttons out of the
 * card.
 */
const Tarjeta = styled(Card)(
  porTema(({ palette }) => ({
    display: 'flex',
    alignItems: 'center',
    gap: 8,
    height: '100%',
    padding: '8px 14px',
    '& .datos': { flex: 1, minWidth: 0 },
    '& .nombre': {
      fontWeight: 700,
      ...enUnRenglon,
    },
    '& small': { color: palette.text.secondary },
  })),
)

/**
 * Stands outside the component, so the list gets the same function on every render.
 */
const dibujar = (articulo: ArticuloMuestra) => (
  <Tarjeta>
    <div className="datos">
      <div className="nombre">{articulo.nombre}</div>
      <small>{articulo.sku}</small>
    </div>
    {formatearDinero(articulo.precio)}
    <BotonIcono icono="share_outlined" etiqueta="Compartir" alPresionar={() => {}} />
    <BotonIcono icono="add_shopping_cart" etiqueta="Al carrito" alPresionar={() => {}} />
  </Tarjeta>
)

export function Listas() {
  // The initializer runs once per mount, so typing does not build the articles again. With ?n=200
  // it makes 200. The ?? replaces just a missing n, so ?n=0 gives an empty list and not the
  // default.
  const [todos] = useState(() =>
    articulosMuestra(Number(new URLSearchParams(location.search).get('n') ?? 50_000)),
  )
  const [texto, setTexto] = useState('')
  // Null until the list has mounted, so whoever reads it must allow for that.
  const lista = useRef<ManejoLista>(null)
  const visibles = useMemo(() => {
    const buscado = texto.toLowerCase()
    return buscado ? todos.filter(uno => uno.nombre.toLowerCase().includes(buscado)) : todos
  }, [todos, texto])
  return (
    <div style={{ height: '100%', display: 'flex', flexDirection: 'column', gap: 12 }}>
      <CampoBuscador pista="Buscar artículo" valor={texto} alCambiar={setTexto} lista={lista} />
      <ListaVirtual
        ref={lista}
        etiqueta="Artículos"
        elementos={visibles}
        clave={uno => uno.id}
        nombre={uno => uno.nombre}
        dibujar={dibujar}
        alto={64}
        anchoColumna={380}
        alAbrir={uno => mostrarAviso('Artículo', uno.nombre)}
        reiniciarCon={texto}
        vacio={
          <TarjetaEstadoVacio
            icono="search_off_rounded"
            titulo="No encontramos coincidencias"
            mensaje="Prueba con otro nombre."
          />
        }
      />
    </div>
  )
}
