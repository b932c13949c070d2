import { when } from 'mobx'
import { navegador } from '#nav/routes/navegador'
import { unaVez } from '#platform/unaVez'
import { buscar } from '#registry'

const PAUSA_MS = 300

/** Ends when the first page stands with the day's figures on it, and a moment has passed to draw it all. */
export const trasPrimeraPagina = unaVez(async () => {
  await when(() => navegador.pagina !== undefined && navegador.pagina.nombre !== '/arranque')
  // On the first day there is a page before there is a business.
  await buscar('ControladorArranque').negocioPara('/')
  await buscar('ServicioCaja').lectura
  await new Promise(seguir => setTimeout(seguir, PAUSA_MS))
})
