/*
 * Shows the state of the tax authority's catalogue in a card: it is read when the card appears and
 * whenever the user asks, while only an administrator gets the button that updates it.
 */
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { esAdministrador } from '#nav/access/permisos'
import { Boton } from '#ui/fields/Boton'
import { Seccion } from '#ui/pages/Seccion'
import { CatalogoSatNube } from './CatalogoSatNube'

/** How many keys of the tax authority the cloud knows, and since when. */
export const TarjetaCatalogoSat = observer(() => {
  // The initializer runs once, so the card keeps one object across renders. Its methods are handed
  // to the buttons detached and must not depend on how they are called.
  const [catalogo] = useState(() => new CatalogoSatNube())
  useEffect(() => void catalogo.consultar(), [catalogo])
  return (
    <Seccion
      titulo="Catálogo SAT"
      icono="menu_book_outlined"
      subtitulo="Claves de productos, servicios y unidades oficiales."
    >
      <div role="status">
        <strong>{catalogo.titulo}</strong>
        <div>{catalogo.detalle}</div>
      </div>
      {esAdministrador() ? (
        <Boton
          variante="tonal"
          icono="sync"
          etiqueta="Actualizar catálogo SAT ahora"
          alPresionar={catalogo.actualizar}
          ocupado={catalogo.ocupado}
        />
      ) : (
        <small>Solo un administrador puede disparar la actualización.</small>
      )}
      <Boton
        variante="texto"
        icono="refresh"
        etiqueta="Consultar estado"
        alPresionar={catalogo.consultar}
        deshabilitado={catalogo.ocupado}
      />
    </Seccion>
  )
})
