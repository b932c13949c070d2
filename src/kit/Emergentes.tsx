import { observer } from 'mobx-react-lite'
import { Entrada } from '#nav/routes/Entrada'
import { navegador } from '#nav/routes/navegador'
import { ContextoEntrada } from '#nav/routes/pagina'
import { precargarVistas } from '#ui/vistaPerezosa'

/** The page that all pieces stand on. */
export const pagina = new Entrada({ tipo: 'pagina', nombre: '/piezas' })
navegador.poner(pagina)
void precargarVistas()

/** Draws what the pieces open, as the root view of the program does. */
export const Emergentes = observer(() =>
  navegador.pila.map(entrada => (
    <ContextoEntrada value={entrada} key={entrada.id}>
      {entrada.dibujar?.(resultado => navegador.cerrarEntrada(entrada, resultado))}
    </ContextoEntrada>
  )),
)
