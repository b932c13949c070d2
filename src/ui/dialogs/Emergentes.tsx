import { observer } from 'mobx-react-lite'
import { navegador } from '#nav/routes/navegador'
import { ContextoEntrada } from '#nav/routes/pagina'
import { ContenidoEmergente } from './ContenidoEmergente'

/** Draws what is open where the program's root view doesn't: on the page of pieces, and in tests. */
export const Emergentes = observer(() =>
  navegador.pila.map(entrada => (
    <ContextoEntrada value={entrada} key={entrada.id}>
      <ContenidoEmergente entrada={entrada} />
    </ContextoEntrada>
  )),
)
