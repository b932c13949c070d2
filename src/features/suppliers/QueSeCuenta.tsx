import { seLeOfrece } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { Boton } from '#ui/fields/Boton'

const PEDIDO = '/pedido-sugerido'

/** Lists of what to buy count different things: each says which, and leads to the one that fills the shelves. */
export const QueSeCuenta = ({ children }: { children: string }) => (
  <small>
    {children}{' '}
    {seLeOfrece(PEDIDO) && (
      <Boton variante="texto" etiqueta="Pedir para tener el doble" alPresionar={() => abrirRuta(PEDIDO)} />
    )}
  </small>
)
