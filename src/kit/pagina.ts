import { Entrada } from '#nav/routes/Entrada'
import { navegador } from '#nav/routes/navegador'
import { precargarVistas } from '#ui/vistaPerezosa'

/** The page that all pieces stand on. */
export const pagina = new Entrada({ tipo: 'pagina', nombre: '/piezas' })
navegador.poner(pagina)
void precargarVistas()
